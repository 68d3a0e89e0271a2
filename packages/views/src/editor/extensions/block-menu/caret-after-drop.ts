import { Extension } from '@tiptap/core'
import { NodeSelection, Plugin } from '@tiptap/pm/state'
import { caretNear } from '../../positions/caret-near.ts'

/** Puts the caret into a block that was moved. ProseMirror selects the block, so that the next typed letter would replace it. */
export const CaretAfterDrop = Extension.create({
  name: 'caretAfterDrop',
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, { selection: dragged }, { selection, doc, tr }) {
        if (!(dragged instanceof NodeSelection) || dragged.node.isAtom || selection.empty) return null
        const isDrop = transactions.some((transaction) => transaction.getMeta('uiEvent') === 'drop')
        return isDrop ? tr.setSelection(caretNear(doc, selection.from)) : null
      },
    }),
  ],
})
