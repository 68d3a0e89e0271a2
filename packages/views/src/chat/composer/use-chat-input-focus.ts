import { returnToText, textInUse, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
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
  return { focusRequest, requestInputFocus }
}
