import { useCallback, useEffect, useState } from 'react'

/** A slow chat is better seen loading than not at all. */
const REVEAL_DEADLINE_MS = 400

/** Holds an opening window back until its content is there, so that it doesn't flash empty. */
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
