import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { useCallback, useState } from 'react'

/**
 * The value of a form field: the saved value until the user edits it, then the edited value until it has been saved. A rollback or a change
 * by somebody else never replaces the user's edit. `resetKey` identifies the record in the form; changing it discards the edit.
 */
export function useEditedValue<Value>(savedValue: Value, resetKey: unknown) {
  const [held, setHeld] = useState<{ key: unknown; edit?: { value: Value; saved: boolean } }>({ key: resetKey })
  const edit = held.key === resetKey ? held.edit : undefined
  const hasArrived = edit?.saved === true && isSameValue(edit.value, savedValue)
  if (held.key !== resetKey || hasArrived) setHeld({ key: resetKey })

  const isEdited = edit !== undefined && !hasArrived
  const startEdit = useCallback((value: Value) => setHeld({ key: resetKey, edit: { value, saved: false } }), [resetKey])
  const discard = useCallback(() => setHeld({ key: resetKey }), [resetKey])
  /** Call this after a successful request, with the value that was sent. */
  const markSaved = useCallback(
    (value: Value) =>
      setHeld((current) =>
        current.edit && isSameValue(current.edit.value, value)
          ? { ...current, edit: { ...current.edit, saved: true } }
          : current,
      ),
    [],
  )
  return { value: isEdited ? edit.value : savedValue, edited: isEdited, edit: startEdit, markSaved, discard }
}
