import { findParentNodeClosestToPos, type Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Selection, type Transaction } from '@tiptap/pm/state'
import { Mapping, StepMap, type Step } from '@tiptap/pm/transform'
import { carryThrough } from '../arming/carry-through.ts'
import { findUploadNode, type FoundNode } from './ended-uploads.ts'

/**
 * The inserted block of an upload. If the upload fails, it can be removed as if it had never been inserted, even
 * if the text has changed since.
 */
export class Insertion {
  readonly #editor: Editor
  readonly #inverse: Step
  readonly #mapping = new Mapping()
  readonly #replaced: { from: number; to: number }

  private constructor(editor: Editor, transaction: Transaction) {
    const { from, to } = editor.state.selection
    this.#editor = editor
    this.#replaced = { from, to }
    this.#inverse = transaction.steps[0]!.invert(transaction.docs[0]!)
    editor.on('transaction', this.#follow)
    editor.view.dispatch(transaction)
  }

  /** Replaces the selection and puts the caret on a line below the block, or before the rest of a line that it splits. */
  static atCaret(editor: Editor, block: Node): Insertion {
    const { tr, schema } = editor.state
    const { $from, $to } = tr.selection
    const table = findParentNodeClosestToPos($from, ({ type }) => type.name === 'table')
    let isSplit = false
    // Code blocks and tables must not be split. Cells can contain images, but no files.
    if ($from.parent.type.spec.code) tr.insert($from.after(), block)
    else if (table && block.type.name !== 'image') tr.insert($from.after(table.depth), block)
    else {
      isSplit = $to.parentOffset < $to.parent.content.size
      tr.replaceSelectionWith(block, false)
    }
    const end = findUploadNode(tr.doc, block.attrs['uploadId'])!.pos + block.nodeSize
    const next = tr.doc.resolve(end).nodeAfter
    const isEmptyLine = next?.type.name === 'paragraph' && next.childCount === 0
    if (!next || next.isAtom || !(isSplit || isEmptyLine)) tr.insert(end, schema.nodes['paragraph']!.create())
    return new Insertion(editor, tr.setSelection(Selection.near(tr.doc.resolve(end))).scrollIntoView())
  }

  static at(editor: Editor, position: number, block: Node): Insertion {
    const { tr, doc } = editor.state
    // Keeps an empty line for the caret at the end of the text.
    const last = position === doc.content.size ? doc.lastChild : null
    const isEmptyLine = last?.type.name === 'paragraph' && last.childCount === 0
    const place = isEmptyLine ? position - last.nodeSize : position
    return new Insertion(editor, tr.replaceRangeWith(place, place, block))
  }

  /** Stops tracking changes. The block stays. */
  end(): void {
    this.#editor.off('transaction', this.#follow)
  }

  /**
   * Removes the block and returns the position of the text that it had replaced. Returns undefined if the user has
   * moved or deleted the block.
   */
  takeBack(transaction: Transaction, { node, pos }: FoundNode): { from: number; to: number } | undefined {
    const inverse = this.#inverse.map(this.#mapping.slice(1))
    if (!inverse) return undefined
    let holdsBlock = false
    inverse.getMap().forEach((from, to) => {
      holdsBlock ||= from <= pos && pos + node.nodeSize <= to
    })
    if (!holdsBlock || transaction.maybeStep(inverse).failed) return undefined
    const mapping = new Mapping([...this.#mapping.maps])
    // Marks this step as the inverse of the first, so that positions which the first one deleted are restored.
    mapping.appendMap(inverse.getMap(), 0)
    return { from: mapping.map(this.#replaced.from, -1), to: mapping.map(this.#replaced.to) }
  }

  readonly #follow = ({
    transaction,
    appendedTransactions,
  }: {
    transaction: Transaction
    appendedTransactions: Transaction[]
  }) => {
    for (const one of [transaction, ...appendedTransactions]) {
      const carried = carryThrough(one)
      if (carried instanceof StepMap) this.#mapping.appendMap(carried)
      else this.#mapping.appendMapping(one.mapping)
    }
  }
}
