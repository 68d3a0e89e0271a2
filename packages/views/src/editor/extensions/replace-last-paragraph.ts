import { Extension } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Plugin, type EditorState, type Transaction } from '@tiptap/pm/state'
import { isOwnEdit } from './lists/join-lists.ts'

const isEmptyParagraph = (node: Node | null | undefined) => node?.type.name === 'paragraph' && node.childCount === 0

function removeSpareParagraph(transactions: readonly Transaction[], _before: EditorState, state: EditorState) {
  const { doc, selection, tr } = state
  const { $from, empty } = selection
  const caretIndex = doc.childCount - 2
  if (!empty || $from.depth !== 1 || $from.index(0) !== caretIndex || !transactions.some(isOwnEdit)) return null
  const above = doc.maybeChild(caretIndex - 1)
  if (!above || above.type.name === 'paragraph') return null
  if (!isEmptyParagraph($from.parent) || !isEmptyParagraph(doc.lastChild)) return null
  return tr.delete($from.after(), doc.content.size)
}

/**
 * A text that ends with a heading, list, quote or code block has an empty paragraph below it. When Enter leaves that
 * block, the new paragraph replaces the empty one. Otherwise an empty line would stay below everything that is typed,
 * and Ctrl+End would go there.
 */
export const ReplaceLastParagraph = Extension.create({
  name: 'replaceLastParagraph',
  addProseMirrorPlugins: () => [new Plugin({ appendTransaction: removeSpareParagraph })],
})
