import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { type EditorState, Selection, TextSelection } from '@tiptap/pm/state'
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
  view.dispatch(transaction.setSelection(selectionIn(transaction.doc, state)))
}

/** Where the caret stood, or behind the text where there was none. */
function selectionIn(doc: Node, { selection, doc: before }: EditorState): Selection {
  if (before.textContent === '') return Selection.atEnd(doc)
  const [anchor, head] = [selection.anchor, selection.head].map((at) => doc.resolve(Math.min(at, doc.content.size)))
  return TextSelection.between(anchor!, head!)
}
