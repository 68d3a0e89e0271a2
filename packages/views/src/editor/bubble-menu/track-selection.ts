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
      place.from = carried.map(place.from)
      place.to = Math.max(place.from, carried.map(place.to, -1))
    }
  }
  const place = { from, to, stop: () => void editor.off('transaction', follow) }
  editor.on('transaction', follow)
  return place
}
