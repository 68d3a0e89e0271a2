import type { Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'
import { carryThrough } from '../extensions/arming/carry-through.ts'

/** What is selected now, wherever it goes while the text changes. */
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
      // What is typed over the words does not take their place.
      const isGone = start.deletedAfter && end.deletedBefore
      place.from = start.pos
      place.to = isGone ? start.pos : Math.max(start.pos, end.pos)
    }
  }
  const place = { from, to, stop: () => void editor.off('transaction', follow) }
  editor.on('transaction', follow)
  return place
}
