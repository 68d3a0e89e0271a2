import { replaceEqualDeep } from '@tanstack/react-query'
import { useCallback, useState } from 'react'

/** By content, since a saved list comes back from the server as a new array. */
const isSame = (a: unknown, b: unknown): boolean => replaceEqualDeep(a, b) === a

/**
 * A field's value: the saved one until somebody types, then the typed one until its own save has arrived. A rollback or a change made
 * elsewhere never replaces typed text. `resetKey` names the record that the form shows; a new one drops the edit.
 */
export function useEditedValue<Value>(savedValue: Value, resetKey: unknown) {
  const [held, setHeld] = useState<{ key: unknown; edit?: { value: Value; saved: boolean } }>({ key: resetKey })
  const edit = held.key === resetKey ? held.edit : undefined
  const hasArrived = edit?.saved === true && isSame(edit.value, savedValue)
  if (held.key !== resetKey || hasArrived) setHeld({ key: resetKey })

  const isEdited = edit !== undefined && !hasArrived
  const startEdit = useCallback((value: Value) => setHeld({ key: resetKey, edit: { value, saved: false } }), [resetKey])
  /** Call it with the value that was sent, once its request has succeeded. */
  const markSaved = useCallback(
    (value: Value) =>
      setHeld((current) =>
        current.edit && isSame(current.edit.value, value)
          ? { ...current, edit: { ...current.edit, saved: true } }
          : current,
      ),
    [],
  )
  return { value: isEdited ? edit.value : savedValue, edited: isEdited, edit: startEdit, markSaved }
}
