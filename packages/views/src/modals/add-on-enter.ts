import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/**
 * Handles Enter in a form's list of entries, such as options or arguments. More entries may follow, so Enter doesn't save the
 * form yet. It focuses the next field of the entry, and in the last field it adds an entry.
 */
export function addOnEnter(event: KeyboardEvent, add: () => void): void {
  const { key, target, nativeEvent } = event
  if (key !== 'Enter' || !(target instanceof HTMLInputElement)) return
  event.preventDefault()
  if (target.value.trim() === '' || isImeComposing(nativeEvent)) return
  if (target.nextElementSibling instanceof HTMLInputElement) target.nextElementSibling.focus()
  else add()
}
