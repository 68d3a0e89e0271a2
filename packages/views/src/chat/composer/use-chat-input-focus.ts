import { useCallback, useLayoutEffect, useState, type RefObject } from 'react'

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

  useLayoutEffect(() => {
    const { activeElement } = document
    if (!isOpen && activeElement instanceof HTMLElement && windowRef.current?.contains(activeElement))
      activeElement.blur()
  }, [isOpen, windowRef])
  return { focusRequest, requestInputFocus }
}
