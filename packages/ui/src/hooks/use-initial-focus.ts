import type { RefObject } from 'react'
import type { Popover } from '@base-ui/react/popover'
import { controlsIn } from '@quorvel/core/lib/controls.ts'
import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { focusField } from '../lib/focus-field.ts'
import { useIsShownAgain } from './use-is-shown-again.ts'

type InitialFocus = Popover.Popup.Props['initialFocus']

/**
 * Wraps the `initialFocus` of a popup:
 * - Base UI moves the focus only in the next frame, so keys that are pressed right after opening the popup would go to
 *   the element behind it, or be shortcuts of the page. Here the focus moves at once.
 * - Base UI also moves the focus when the popup's page was hidden and is shown again. Here, a text field that already has
 *   the focus keeps it. Without one, the popup gets the focus, so that typing doesn't replace the text of its first field.
 */
export function useInitialFocus(initialFocus: InitialFocus, popup: RefObject<HTMLElement | null>): InitialFocus {
  const isShownAgain = useIsShownAgain()
  return (interactionType) => {
    if (isShownAgain.current) return isInTextField(document.activeElement) ? false : popup.current
    const given = typeof initialFocus === 'function' ? initialFocus(interactionType) : initialFocus
    const wanted = given && typeof given === 'object' && 'current' in given ? given.current : given
    if (wanted === false) return false
    // After a touch, Base UI focuses the popup itself, so that no screen keyboard opens.
    const hasOwn = interactionType === 'touch' || popup.current?.contains(document.activeElement)
    const target = wanted instanceof HTMLElement ? wanted : hasOwn ? undefined : controlsIn(popup.current)[0]
    if (!target) return wanted ?? true
    focusField(target, { preventScroll: true })
    // The target can't take the focus, because it is disabled, for example. True lets Base UI focus the first control.
    if (document.activeElement !== target) return true
    // The popup is only positioned in the next frame. Scrolling to the target earlier could scroll the page behind it.
    requestAnimationFrame(() => target.scrollIntoView({ block: 'nearest' }))
    // False prevents a second call in the next frame.
    return false
  }
}
