import type { Editor, KeyboardShortcutCommand } from '@tiptap/core'
import type { Node, NodeRange } from '@tiptap/pm/model'
import type { EditorState } from '@tiptap/pm/state'
import { sinkListItemRange } from './sink-list-item-range.ts'

const holdsItems = ({ firstChild }: Node) =>
  firstChild?.type.name === 'listItem' || firstChild?.type.name === 'taskItem'

/** Returns the items that contain the selection, in the innermost list that contains all of it. */
function selectedItems({ selection: { $from, $to } }: EditorState): NodeRange | null {
  return $from.blockRange($to, holdsItems)
}

/** The keyboard shortcuts for lists whose items have the node type `name`. */
export function listItemKeymap(editor: Editor, name: string): Record<string, KeyboardShortcutCommand> {
  const isOwn = () => selectedItems(editor.state)?.parent.firstChild?.type.name === name
  return {
    // In a code block inside an item, Enter must insert a line break.
    Enter: () =>
      isOwn() &&
      !editor.state.selection.$from.parent.type.spec.code &&
      (editor.commands.splitListItem(name) || editor.commands.liftListItem(name)),
    // Tab is always handled, so that the focus stays in the text even if the item can't be indented.
    Tab: () => {
      const type = editor.schema.nodes[name]
      if (!type || !isOwn()) return false
      sinkListItemRange(type)(editor.state, editor.view.dispatch)
      return true
    },
    'Shift-Tab': () => isOwn() && editor.commands.liftListItem(name),
  }
}
