import type { RefObject } from 'react'
import { flushSync } from 'react-dom'

/** Shows a field in response to a click and focuses it. For fields that can also appear by themselves, without the focus. */
export function focusShownField(field: RefObject<{ focus: () => void } | null>, show: () => void): void {
  // The field must be rendered before it can receive the focus.
  flushSync(show)
  field.current?.focus()
}
