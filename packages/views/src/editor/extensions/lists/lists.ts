import { PatchedListItem, PatchedTaskItem } from '../../schema/lists.ts'
import { listItemKeymap } from './list-keys.ts'
import { taskItemView } from './task-item-view.ts'
import { createTaskTypingRule } from './task-typing-rule.ts'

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
