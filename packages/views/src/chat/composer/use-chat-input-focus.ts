import { useCallback, useLayoutEffect, useState, type RefObject } from 'react'

/** When the composer of the floating window takes the keyboard focus, as a number that rises each time. */
export function useChatInputFocus(isOpen: boolean, windowRef: RefObject<HTMLElement | null>, newChatRequest = 0) {
  const [focusRequest, setFocusRequest] = useState(0)
  const requestInputFocus = useCallback(() => setFocusRequest((held) => held + 1), [])

  // A window that was open when the page loaded leaves the focus to the page.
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
