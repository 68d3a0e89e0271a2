/**
 * Returns the element that is focused when a popup closes, for the popup's `finalFocus`. Base UI skips elements that
 * aren't in the tab order, such as a page's scroll container, and focuses the first field inside them. This function
 * therefore focuses the element itself.
 */
export function returnFocusTo(element: HTMLElement | null): HTMLElement | false {
  if (!element || element.tabIndex >= 0) return element ?? false
  element.focus({ preventScroll: true })
  return false
}
