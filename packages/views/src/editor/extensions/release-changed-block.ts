import { typesCharacter } from '@quorvel/core/lib/text-field.ts'
import { Extension } from '@tiptap/core'
import { createParagraphNear } from '@tiptap/pm/commands'
import { NodeSelection, Plugin, type EditorState, type Transaction } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { caretNear } from '../positions/caret-near.ts'
import { isOwnEdit } from './lists/join-lists.ts'

function releaseBlock(transactions: readonly Transaction[], before: EditorState, { doc, selection, tr }: EditorState) {
  if (selection.empty || !transactions.some(({ docChanged }) => docChanged)) return null
  const { from, to } = selection
  const held = before.selection instanceof NodeSelection ? before.selection.node : undefined
  const isDrop = transactions.some((transaction) => transaction.getMeta('uiEvent') === 'drop')
  // Puts the caret into a dropped text block, and behind dropped words.
  if (isDrop && !(selection instanceof NodeSelection && selection.node.isAtom))
    return tr.setSelection(caretNear(doc, held ? from : to))
  if (!(selection instanceof NodeSelection)) return null

  const isDeletion = transactions.some(isOwnEdit) && doc.content.size < before.doc.content.size
  const { $from } = before.selection
  // Backspace in an empty line selects the block above, so that the next one deletes it.
  if ($from.depth > 0 && $from.parent.childCount === 0 && $from.node(-1).children.includes(selection.node)) return null
  const isStillSelected = held && !isDrop && !isDeletion && held.type === selection.node.type
  return isStillSelected ? null : tr.setSelection(caretNear(doc, held && isDeletion ? from : to))
}

/**
 * Adds an empty line for text that is typed while an image, file or diagram is selected. ProseMirror would replace the block by
 * the text.
 */
function typeBesideBlock({ state, dispatch }: EditorView, event: KeyboardEvent): false {
  // `event.key` is "Dead" for an accent key such as ´, and "Process" while an input method is in use. Both keys insert text.
  const isText = typesCharacter(event) || /^( |Dead|Process)$/.test(event.key)
  if (isText && state.selection instanceof NodeSelection) createParagraphNear(state, dispatch)
  return false
}

/**
 * Moves the caret beside a block that was inserted, moved or restored, or whose neighbour was deleted, and behind dropped words.
 * ProseMirror selects them, so that the next key could delete them. Blocks that the user has selected stay when text is typed.
 */
export const ReleaseChangedBlock = Extension.create({
  name: 'releaseChangedBlock',
  addProseMirrorPlugins: () => [
    new Plugin({ appendTransaction: releaseBlock, props: { handleKeyDown: typeBesideBlock } }),
  ],
})
