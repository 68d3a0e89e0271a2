import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { Selection, TextSelection } from '@tiptap/pm/state'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'
import { changedBlocks } from '../positions/changed-blocks.ts'
import { readyForEditing } from '../schema/ready-for-editing.ts'

const sizeOf = (blocks: readonly Node[]) => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0)

/** Replaces the text without reporting it to the host. Only the blocks that differ are rendered again. */
export function replaceText({ state, view }: Editor, markdown: string): void {
  const { doc: before, selection } = state
  const next = Node.fromJSON(state.schema, readyForEditing(parseMarkdownChunked(markdown)))
  const { from, oldTo, newTo } = changedBlocks(before, next)
  const changed = next.children.slice(from, newTo)
  const start = sizeOf(before.children.slice(0, from))
  const end = start + sizeOf(before.children.slice(from, oldTo))
  // The change must not be undoable, because the user hasn't made it.
  const transaction = state.tr
    .replaceWith(start, end, changed)
    .setMeta('preventUpdate', true)
    .setMeta('addToHistory', false)

  /** Converts a position in the old text to the position of the same words in the new text. Used for the caret. */
  const carry = (position: number) => {
    const block = before.resolve(position).index(0)
    if (block < from || block >= oldTo) return transaction.mapping.map(position)
    const same = changed.findIndex((other) => other.eq(before.child(block)))
    if (same < 0) return position
    return position - sizeOf(before.children.slice(from, block)) + sizeOf(changed.slice(0, same))
  }
  const { doc } = transaction
  const resolve = (position: number) => doc.resolve(Math.min(carry(position), doc.content.size))
  view.dispatch(
    transaction.setSelection(
      before.textContent === ''
        ? Selection.atEnd(doc)
        : TextSelection.between(resolve(selection.anchor), resolve(selection.head)),
    ),
  )
}
