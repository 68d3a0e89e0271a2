import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { type EditorState, Selection, TextSelection } from '@tiptap/pm/state'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'
import { changedBlocks } from '../positions/changed-blocks.ts'
import { readyForEditing } from '../schema/ready-for-editing.ts'

/** Replaces the text without reporting it to the host. Only the blocks that differ are rendered again. */
export function replaceText({ state, view }: Editor, markdown: string): void {
  const next = Node.fromJSON(state.schema, readyForEditing(parseMarkdownChunked(markdown)))
  const { from, oldTo, newTo } = changedBlocks(state.doc, next)
  const sizeOf = (blocks: readonly Node[]) => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0)
  const start = sizeOf(state.doc.children.slice(0, from))
  const end = start + sizeOf(state.doc.children.slice(from, oldTo))
  // The change must not be undoable, because the user hasn't made it.
  const transaction = state.tr
    .replaceWith(start, end, next.children.slice(from, newTo))
    .setMeta('preventUpdate', true)
    .setMeta('addToHistory', false)
  view.dispatch(transaction.setSelection(selectionIn(transaction.doc, state)))
}

/** Restores the caret's position or, if there was none, puts it at the end of the text. */
function selectionIn(doc: Node, { selection, doc: before }: EditorState): Selection {
  if (before.textContent === '') return Selection.atEnd(doc)
  const [anchor, head] = [selection.anchor, selection.head].map((at) => doc.resolve(Math.min(at, doc.content.size)))
  return TextSelection.between(anchor!, head!)
}
