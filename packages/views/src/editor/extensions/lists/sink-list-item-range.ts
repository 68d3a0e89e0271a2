import type { NodeType } from '@tiptap/pm/model'
import { sinkListItem } from '@tiptap/pm/schema-list'
import { TextSelection, type Command } from '@tiptap/pm/state'

/**
 * Indents the selected list items. The first item of a list can't be indented, because there is no item above it.
 * If the selection starts with it, the other items are nested in it.
 */
export const sinkListItemRange =
  (itemType: NodeType): Command =>
  (state, dispatch) => {
    const sink = sinkListItem(itemType)
    if (sink(state, dispatch)) return true
    const { selection, doc } = state
    const range = selection.$from.blockRange(selection.$to, ({ firstChild }) => firstChild?.type === itemType)
    if (!range || range.startIndex > 0 || range.endIndex < 2 || range.parent.firstChild?.type !== itemType) return false
    const second = range.start + range.parent.firstChild.nodeSize + 2
    const others = state.apply(state.tr.setSelection(TextSelection.create(doc, second, selection.to)))
    return sink(others, (transaction) => {
      const [anchor, head] = [selection.anchor, selection.head].map((place) => transaction.mapping.map(place))
      dispatch?.(transaction.setSelection(TextSelection.create(transaction.doc, anchor!, head)))
    })
  }
