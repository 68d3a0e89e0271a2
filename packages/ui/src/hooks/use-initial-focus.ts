import type { Popover } from '@base-ui/react/popover'
import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { useIsShownAgain } from './use-is-shown-again.ts'

type InitialFocus = Popover.Popup.Props['initialFocus']

/**
 * Wraps the `initialFocus` of a popup:
 * - Base UI moves the focus only in the next frame, so keys that are pressed right after opening the popup would go to
 *   the element behind it. A given element gets the focus at once.
 * - Base UI also moves it when the popup's page was hidden and is shown again. The text that has got it back keeps it.
 */
export function useInitialFocus(initialFocus: InitialFocus): InitialFocus {
  const isShownAgain = useIsShownAgain()
  return (interactionType) => {
    if (isShownAgain.current && isInTextField(document.activeElement)) return false
    if (initialFocus === undefined) return true
    if (typeof initialFocus === 'boolean') return initialFocus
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
