import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { Selection, TextSelection } from '@tiptap/pm/state'
import { repairListItems } from '../../schema/repair-list-items.ts'

/** Where to put the caret after a repair. Limited to the repaired text. */
export interface PreferredSelection {
  from: number
  to: number
}

/**
 * Adds a paragraph to list items without one, because they can't contain the caret otherwise. Returns whether
 * anything has changed.
 */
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
  // The user hasn't made this change, so it must not be undoable or saved.
  editor.view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true))
  return true
}
