import { PatchedListItem, PatchedOrderedList, PatchedTaskItem } from '../../schema/lists.ts'

// placeholder: Enter, Tab and Shift-Tab in lists, and "[ ]" typed in a bullet
export const ListItemExtension = PatchedListItem
export const OrderedListExtension = PatchedOrderedList
export const TaskItemExtension = PatchedTaskItem
