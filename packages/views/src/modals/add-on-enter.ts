import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/**
 * For the fields of a list, such as options or arguments. More entries may follow, so Enter doesn't save the form yet: it
 * leads to the next field of the entry, and after the last one to a new entry.
 */
export function addOnEnter(event: KeyboardEvent, add: () => void): void {
  const { key, target, nativeEvent } = event
  if (key !== 'Enter' || !(target instanceof HTMLInputElement)) return
  event.preventDefault()
  if (target.value.trim() === '' || isImeComposing(nativeEvent)) return
  if (target.nextElementSibling instanceof HTMLInputElement) target.nextElementSibling.focus()
  else add()
}
