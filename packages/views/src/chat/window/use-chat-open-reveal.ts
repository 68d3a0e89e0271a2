import { useCallback, useEffect, useState } from 'react'

/**
 * The maximum time in milliseconds before the window is shown. If the chat hasn't loaded by then, the window shows its
 * loading state.
 */
const REVEAL_DEADLINE_MS = 400

/** Delays the display of the chat window until its content has loaded, so that it isn't briefly empty. */
export function useChatOpenReveal(isOpen: boolean) {
  const [contentReady, setContentReady] = useState(false)
  const [wasOpen, setWasOpen] = useState(isOpen)
  if (wasOpen !== isOpen) {
    setWasOpen(isOpen)
    if (isOpen) setContentReady(false)
  }
  const markContentReady = useCallback(() => setContentReady(true), [])
  useEffect(() => {
    if (!isOpen || contentReady) return undefined
    const timer = setTimeout(markContentReady, REVEAL_DEADLINE_MS)
    return () => clearTimeout(timer)
  }, [isOpen, contentReady, markContentReady])
  return { contentReady, markContentReady }
}
