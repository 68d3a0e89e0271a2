import { useMemo, useState } from 'react'
import { isSameValue } from '../lib/is-same-value.ts'
import { mergeEdit } from './merge-edit.ts'

/**
 * The draft of a form with a save button. It follows what others save while the form is open, except where the person
 * has changed the same thing. So a form can send the whole draft without undoing anybody's work.
 *
 * @param saved The saved value from the cache, not a copy from when the form was opened.
 */
export function useMergedDraft<Value>(saved: Value) {
  const [held, setHeld] = useState({ base: saved, draft: saved })
  const draft = useMemo(() => mergeEdit(held.base, held.draft, saved), [held, saved])
  return {
    draft,
    isEdited: !isSameValue(draft, saved),
    edit: (change: (draft: Value) => Value) =>
      setHeld(({ base, draft: own }) => ({ base: saved, draft: change(mergeEdit(base, own, saved)) })),
    /**
     * Call this after a save, with the draft that was sent, if the form stays open. The form then shows the server's
     * version, with what was typed during the request. Take it from the same render as the draft.
     */
    settle: (sent: Value) => setHeld((now) => ({ base: sent, draft: now === held ? sent : now.draft })),
  }
}
