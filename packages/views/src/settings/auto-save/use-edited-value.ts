import { replaceEqualDeep } from '@tanstack/react-query'
import { useCallback, useState } from 'react'

/** Compares by content, because each response contains new arrays and objects. */
const isSame = (a: unknown, b: unknown): boolean => replaceEqualDeep(a, b) === a

/**
 * The value of a form field: the saved value until the user edits it, then the edited value until it has been saved. A rollback or a change
 * by somebody else never replaces the user's edit. `resetKey` identifies the record in the form; changing it discards the edit.
 */
export function useEditedValue<Value>(savedValue: Value, resetKey: unknown) {
  const [held, setHeld] = useState<{ key: unknown; edit?: { value: Value; saved: boolean } }>({ key: resetKey })
  const edit = held.key === resetKey ? held.edit : undefined
  const hasArrived = edit?.saved === true && isSame(edit.value, savedValue)
  if (held.key !== resetKey || hasArrived) setHeld({ key: resetKey })

  const isEdited = edit !== undefined && !hasArrived
  const startEdit = useCallback((value: Value) => setHeld({ key: resetKey, edit: { value, saved: false } }), [resetKey])
  const discard = useCallback(() => setHeld({ key: resetKey }), [resetKey])
  /** Call this after a successful request, with the value that was sent. */
  const markSaved = useCallback(
    (value: Value) =>
      setHeld((current) =>
        current.edit && isSame(current.edit.value, value)
          ? { ...current, edit: { ...current.edit, saved: true } }
          : current,
      ),
    [],
  )
  return { value: isEdited ? edit.value : savedValue, edited: isEdited, edit: startEdit, markSaved, discard }
}
