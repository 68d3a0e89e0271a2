import { ListItem, OrderedList, TaskItem, TaskList } from '@tiptap/extension-list'

export const PatchedListItem = ListItem
export const PatchedOrderedList = OrderedList
export const TaskListSchema = TaskList
export const PatchedTaskItem = TaskItem.configure({ nested: true })
