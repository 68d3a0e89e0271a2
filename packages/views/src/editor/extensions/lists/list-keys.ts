import type { Editor, KeyboardShortcutCommand } from '@tiptap/core'
import type { Node, NodeRange } from '@tiptap/pm/model'
import type { EditorState } from '@tiptap/pm/state'
import { sinkListItemRange } from './sink-list-item-range.ts'

const holdsItems = ({ firstChild }: Node) =>
  firstChild?.type.name === 'listItem' || firstChild?.type.name === 'taskItem'

/** The nearest list that holds the whole selection, and its items that do. */
function selectedItems({ selection: { $from, $to } }: EditorState): NodeRange | null {
  return $from.blockRange($to, holdsItems)
}

/** The keys of lists whose items are called `name`. A list within another one's item has its own. */
export function listItemKeymap(editor: Editor, name: string): Record<string, KeyboardShortcutCommand> {
  const isOwn = () => selectedItems(editor.state)?.parent.firstChild?.type.name === name
  return {
    // In code a new line is a new line, also within an item.
    Enter: () =>
      isOwn() &&
      !editor.state.selection.$from.parent.type.spec.code &&
      (editor.commands.splitListItem(name) || editor.commands.liftListItem(name)),
    // Handled even where nothing moves: the focus stays in the text.
    Tab: () => {
      const type = editor.schema.nodes[name]
      if (!type || !isOwn()) return false
      sinkListItemRange(type)(editor.state, editor.view.dispatch)
      return true
    },
    'Shift-Tab': () => isOwn() && editor.commands.liftListItem(name),
  }
}
