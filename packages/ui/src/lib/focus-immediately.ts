import type { Popover } from '@base-ui/react/popover'

type InitialFocus = Popover.Popup.Props['initialFocus']

/**
 * Wraps the `initialFocus` of a popup. Base UI moves the focus only in the next frame, so keys that are pressed right after
 * opening the popup would go to the element behind it.
 */
export function focusImmediately(initialFocus: InitialFocus): InitialFocus {
  if (initialFocus === undefined || typeof initialFocus === 'boolean') return initialFocus
  return (interactionType) => {
    const target = typeof initialFocus === 'function' ? initialFocus(interactionType) : initialFocus.current
    if (!(target instanceof HTMLElement)) return target
    target.focus({ preventScroll: true })
    if (document.activeElement !== target) return target
    // The popup is only positioned in the next frame. Scrolling to the target earlier could scroll the page behind it.
    requestAnimationFrame(() => target.scrollIntoView({ block: 'nearest' }))
    // False prevents a second call in the next frame.
    return false
  }
}
