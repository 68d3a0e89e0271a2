import type { KeyboardEvent } from 'react'

/** Keys by which somebody leaves the search field for the menu around it. */
const menuKeys = new Set(['Escape', 'Tab', 'ArrowDown', 'ArrowUp'])

/** For a search field inside a menu: else each letter would jump to an entry, and Home and End move the highlight. */
export function stopMenuSearchKeys(event: KeyboardEvent): void {
  if (!menuKeys.has(event.key)) event.stopPropagation()
}
