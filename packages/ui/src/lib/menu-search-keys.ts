import type { KeyboardEvent } from 'react'

/** Keys that must still reach the menu, so that the person can leave the search field. */
const menuKeys = new Set(['Escape', 'Tab', 'ArrowDown', 'ArrowUp'])

/** Whether the key closes the submenu: the left arrow does, while the submenu's search field is empty. */
export const leavesSubmenu = ({ key, target }: KeyboardEvent): boolean =>
  key === 'ArrowLeft' && target instanceof HTMLInputElement && target.type === 'text' && target.value === ''

/**
 * Stops key events in a search field inside a menu. Otherwise letters would select items, and Home and End would move
 * the highlight. Enter selects the first result.
 */
export function stopMenuSearchKeys(event: KeyboardEvent<HTMLInputElement>): void {
  if (!menuKeys.has(event.key) && !leavesSubmenu(event)) event.stopPropagation()
  const field = event.currentTarget
  if (event.key !== 'Enter' || event.nativeEvent.isComposing || event.repeat || !field.value.trim()) return
  event.preventDefault()
  const first = field.closest('[role=menu]')?.querySelector<HTMLElement>('[role^=menuitem]:not([aria-disabled=true])')
  first?.click()
  // A clicked item takes the focus. Only a submenu needs it.
  if (first && !first.hasAttribute('aria-haspopup')) field.focus()
}
