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
  const splitItem = () => {
    const { $from, $to } = editor.state.selection
    if (!isOwn() || $from.depth < 2 || $from.node(-1).type.name !== name || $from.parent.type.spec.code) return false
    // Tiptap's command only splits an item if the selected text is in a single paragraph.
    if (!$from.sameParent($to)) {
      editor.chain().deleteSelection().splitListItem(name).run()
      return true
    }
    // An empty paragraph after other content leaves the list alone, without its item.
    const isEmptyItem = $from.index(-1) === 0 && $from.parent.content.size === 0
    return editor.commands.splitListItem(name) || (isEmptyItem && editor.commands.liftListItem(name))
  }
  return {
    // In a quote, table or code block inside an item, Enter works as it does outside of lists.
    Enter: splitItem,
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
