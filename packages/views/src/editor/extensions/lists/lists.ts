import { ListKeymap } from '@tiptap/extension-list'
import { PatchedListItem, PatchedTaskItem } from '../../schema/lists.ts'
import { listItemKeymap } from './list-keys.ts'
import { taskItemView } from './task-item-view.ts'
import { createTaskTypingRule } from './task-typing-rule.ts'

/** Without Tiptap's Tab shortcut, which moves the line after a list into the list. There, Tab must move the focus. */
export const ListKeymapExtension = ListKeymap.extend({
  addKeyboardShortcuts() {
    return { ...this.parent?.(), Tab: () => false }
  },
})

export const ListItemExtension = PatchedListItem.extend({
  addKeyboardShortcuts() {
    return listItemKeymap(this.editor, this.name)
  },
})

export const TaskItemExtension = PatchedTaskItem.extend({
  addNodeView: () => taskItemView,
  addKeyboardShortcuts() {
    return listItemKeymap(this.editor, this.name)
  },
  addInputRules() {
    return [createTaskTypingRule(), ...(this.parent?.() ?? [])]
  },
})
