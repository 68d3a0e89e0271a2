import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { Selection, TextSelection } from '@tiptap/pm/state'
import { repairListItems } from '../../utils/repair-list-items.ts'

/** Where the caret goes after a repair, as far as the repaired text reaches. */
export interface PreferredSelection {
  from: number
  to: number
}

/** Gives items without a paragraph one, so that they can hold the caret. Answers whether anything was repaired. */
export function repairEmptyListItems(editor: Editor, preferredSelection?: PreferredSelection): boolean {
  if (editor.isDestroyed) return false
  const { state } = editor
  const { node, changed } = repairListItems(state.doc.toJSON())
  if (!changed) return false
  const { tr } = state
  tr.replaceWith(0, state.doc.content.size, Node.fromJSON(state.schema, node).content)
  const place = (position: number) => tr.doc.resolve(Math.min(position, tr.doc.content.size))
  tr.setSelection(
    preferredSelection
      ? TextSelection.between(place(preferredSelection.from), place(preferredSelection.to))
      : Selection.atStart(tr.doc),
  )
  // Nobody typed this: it can't be undone, and isn't worth a save.
  editor.view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true))
  return true
}
