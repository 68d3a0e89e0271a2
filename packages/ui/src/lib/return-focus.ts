/**
 * For the `finalFocus` of a popup. Base UI passes over an element that Tab doesn't reach, such as the scroller of a page, and focuses the first
 * field inside it. This gives the focus to the element itself.
 */
export function returnFocusTo(element: HTMLElement | null): HTMLElement | false {
  if (!element || element.tabIndex >= 0) return element ?? false
  element.focus({ preventScroll: true })
  return false
}
