import type { KeyboardEvent } from 'react'

/** Keys that must still reach the menu, so that the person can leave the search field. */
const menuKeys = new Set(['Escape', 'Tab', 'ArrowDown', 'ArrowUp'])

/**
 * Stops key events in a search field inside a menu. Otherwise letters would select items, and Home and End would move
 * the highlight.
 */
export function stopMenuSearchKeys(event: KeyboardEvent): void {
  if (!menuKeys.has(event.key)) event.stopPropagation()
}
