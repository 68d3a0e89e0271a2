import { focusOrigin, returnToText, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
import { useCallback, useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react'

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
  useEffect(() => {
    const element = windowRef.current
    const remember = ({ relatedTarget }: FocusEvent) => {
      if (!(relatedTarget instanceof Element && element?.contains(relatedTarget)))
        origin.current = focusOrigin(relatedTarget as Element | null)
    }
    element?.addEventListener('focusin', remember)
    return () => element?.removeEventListener('focusin', remember)
  }, [windowRef])
  useLayoutEffect(() => {
    const { activeElement } = document
    if (isOpen || !(activeElement instanceof HTMLElement) || !windowRef.current?.contains(activeElement)) return
    activeElement.blur()
    // The next letters go on in that text.
    returnToText(origin.current)
  }, [isOpen, windowRef])
  return { focusRequest, requestInputFocus }
}
