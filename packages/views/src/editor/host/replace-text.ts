import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { TextSelection } from '@tiptap/pm/state'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'
import { changedBlocks } from '../utils/changed-blocks.ts'
import { readyForEditing } from '../utils/ready-for-editing.ts'

/** Brings the text in line with a Markdown text from outside, unreported. Only the blocks that differ are drawn again. */
export function replaceText({ state, view }: Editor, markdown: string): void {
  const next = Node.fromJSON(state.schema, readyForEditing(parseMarkdownChunked(markdown)))
  const { from, oldTo, newTo } = changedBlocks(state.doc, next)
  const sizeOf = (blocks: readonly Node[]) => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0)
  const start = sizeOf(state.doc.children.slice(0, from))
  const end = start + sizeOf(state.doc.children.slice(from, oldTo))
  // Undoing takes back what the person did, not what others wrote.
  const transaction = state.tr
    .replaceWith(start, end, next.children.slice(from, newTo))
    .setMeta('preventUpdate', true)
    .setMeta('addToHistory', false)
  const { size } = transaction.doc.content
  const [anchor, head] = [state.selection.anchor, state.selection.head].map((at) =>
    transaction.doc.resolve(Math.min(at, size)),
  )
  view.dispatch(transaction.setSelection(TextSelection.between(anchor!, head!)))
}
