import { ListItem, OrderedList, TaskItem } from '@tiptap/extension-list'

// Tiptap's own nodes, despite the names. extensions/lists/lists.ts adds the editor's keyboard shortcuts to them.
export const PatchedListItem = ListItem
export const PatchedOrderedList = OrderedList
export const PatchedTaskItem = TaskItem.configure({ nested: true })
