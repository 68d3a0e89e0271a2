import { ListItem, OrderedList, TaskItem } from '@tiptap/extension-list'

// Tiptap's own nodes. The editor adds its shortcuts in extensions/lists.
export const PatchedListItem = ListItem
export const PatchedOrderedList = OrderedList
export const PatchedTaskItem = TaskItem.configure({ nested: true })
