import type { Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'
import { carryThrough } from '../extensions/arming/carry-through.ts'

/** Remembers the current selection and follows it while the text changes. */
export function trackSelection(editor: Editor) {
  const { from, to } = editor.state.selection
  const follow = ({
    transaction,
    appendedTransactions,
  }: {
    transaction: Transaction
    appendedTransactions: Transaction[]
  }) => {
    for (const one of [transaction, ...appendedTransactions]) {
      const carried = carryThrough(one)
      const [start, end] = [carried.mapResult(place.from), carried.mapResult(place.to, -1)]
      // Text that was typed over the selection doesn't count as the selected text.
      const isGone = start.deletedAfter && end.deletedBefore
      place.from = start.pos
      place.to = isGone ? start.pos : Math.max(start.pos, end.pos)
    }
  }
  const place = { from, to, stop: () => void editor.off('transaction', follow) }
  editor.on('transaction', follow)
  return place
}
