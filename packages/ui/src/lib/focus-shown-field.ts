import type { RefObject } from 'react'
import { flushSync } from 'react-dom'

/**
 * Shows a hidden text field after a click on "Edit", and focuses it at the end of its text. `autoFocus` would also take the
 * focus when a page opens with the field already shown, because of an unsaved text.
 */
export function focusShownField(field: RefObject<{ focus: () => void } | null>, show: () => void): void {
  // The field must be rendered before it can receive the focus.
  flushSync(show)
  const { current } = field
  current?.focus()
  if (current instanceof HTMLTextAreaElement) current.setSelectionRange(current.value.length, current.value.length)
}
