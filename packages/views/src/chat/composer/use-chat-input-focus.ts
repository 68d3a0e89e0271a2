import { focusOrigin, returnToText, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
import { useCallback, useLayoutEffect, useRef, useState, type RefObject } from 'react'

/**
 * Determines when the composer in the floating chat window is focused. `focusRequest` is a number that increases each
 * time.
 */
export function useChatInputFocus(isOpen: boolean, windowRef: RefObject<HTMLElement | null>, newChatRequest = 0) {
  const [focusRequest, setFocusRequest] = useState(0)
  const requestInputFocus = useCallback(() => setFocusRequest((held) => held + 1), [])

  // The composer isn't focused if the chat window was already open when the page loaded.
  const [seen, setSeen] = useState({ isOpen, newChatRequest })
  if (seen.isOpen !== isOpen || seen.newChatRequest !== newChatRequest) {
    setSeen({ isOpen, newChatRequest })
    if ((isOpen && !seen.isOpen) || seen.newChatRequest !== newChatRequest) setFocusRequest(focusRequest + 1)
  }

  /** What had the focus before the chat, such as a comment. */
  const origin = useRef<FocusOrigin>(undefined)
  // A layout effect, because the composer focuses itself in an effect when the chat opens for the first time.
  useLayoutEffect(() => {
    const element = windowRef.current
    if (!element) return undefined
    let isWindowLeft = false
    const enter = ({ relatedTarget }: FocusEvent) => {
      const from = relatedTarget as Element | null
      if (!isWindowLeft && !element.contains(from)) origin.current = focusOrigin(from)
      isWindowLeft = false
    }
    // When the window loses the focus, the field stays the active element. It gets another `focusin` when the person
    // returns, which must not replace the origin.
    const leave = ({ target }: FocusEvent) => void (isWindowLeft = target === document.activeElement)
    element.addEventListener('focusin', enter)
    element.addEventListener('focusout', leave)
    return () => {
      element.removeEventListener('focusin', enter)
      element.removeEventListener('focusout', leave)
    }
  }, [windowRef])
  useLayoutEffect(() => {
    const { activeElement } = document
    if (isOpen || !(activeElement instanceof HTMLElement) || !windowRef.current?.contains(activeElement)) return
    activeElement.blur()
    // Returns the focus to the text that had it before the chat.
    returnToText(origin.current)
  }, [isOpen, windowRef])
  return { focusRequest, requestInputFocus }
}
