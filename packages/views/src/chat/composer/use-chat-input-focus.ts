import { returnToText, textInUse, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
import { useLayoutEffect, useRef, useState, type RefObject } from 'react'

/**
 * Determines when the composer in the floating chat window is focused: when the window opens, and on each request. Returns
 * a number that increases each time.
 */
export function useChatInputFocus(isOpen: boolean, windowRef: RefObject<HTMLElement | null>, requests = 0): number {
  const [count, setCount] = useState(0)

  // The composer isn't focused if the chat window was already open when the page loaded.
  const [seen, setSeen] = useState({ isOpen, requests })
  if (seen.isOpen !== isOpen || seen.requests !== requests) {
    setSeen({ isOpen, requests })
    if ((isOpen && !seen.isOpen) || seen.requests !== requests) setCount(count + 1)
  }

  /** The text that had the focus when the chat was opened, such as a comment. */
  const origin = useRef<FocusOrigin>(undefined)
  // A layout effect, because the composer focuses itself in an effect when the chat opens for the first time.
  useLayoutEffect(() => {
    if (isOpen) {
      origin.current = textInUse()
      return
    }
    const { activeElement } = document
    if (!(activeElement instanceof HTMLElement) || !windowRef.current?.contains(activeElement)) return
    activeElement.blur()
    returnToText(origin.current)
  }, [isOpen, windowRef])
  return count
}
