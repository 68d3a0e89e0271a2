import type { RefObject } from 'react'
import { flushSync } from 'react-dom'

/** Adds a row to the end of a form's list and focuses its first field. */
export function focusAddedRow(list: RefObject<HTMLElement | null>, add: () => void): void {
  // The row must be rendered before it can receive the focus.
  flushSync(add)
  list.current?.lastElementChild?.querySelector('input')?.focus()
}
