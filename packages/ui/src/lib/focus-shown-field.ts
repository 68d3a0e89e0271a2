import type { RefObject } from 'react'
import { flushSync } from 'react-dom'
import { focusField } from './focus-field.ts'

/**
 * Shows a hidden text field after a click on "Edit", and focuses it. `autoFocus` would also take the focus when a page
 * opens with the field already shown, because of an unsaved text.
 */
export function focusShownField(field: RefObject<{ focus: () => void } | null>, show: () => void): void {
  // The field must be rendered before it can receive the focus.
  flushSync(show)
  const { current } = field
  if (current instanceof HTMLElement) focusField(current)
  else current?.focus()
}
