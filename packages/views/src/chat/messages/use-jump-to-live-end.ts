import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import { distanceFromBottom, isAtLiveEnd } from './live-end.ts'

/** The button appears when the end is more than one screen away, and stays until it is this near. */
const RETURN_WITHIN_SCREENS = 0.5
/** Rows are measured on the way, which moves the end. */
const MOST_AIMS = 30

interface JumpOptions {
  scrollEl: HTMLElement | null
  pinToLiveEnd: () => void
  enabled: boolean
  /** Changes with whatever arrives at the end. */
  tailKey: string | null
  tailIsReply: boolean
}

/** The way back to the newest message for a reader who has scrolled far up. */
export function useJumpToLiveEnd({ scrollEl, pinToLiveEnd, enabled, tailKey, tailIsReply }: JumpOptions) {
  const [isFarAway, setFarAway] = useState(false)
  const [hasNewReply, setNewReply] = useState(false)
  const cancelJump = useRef<() => void>(undefined)
  const latest = useLatest(pinToLiveEnd)
  const visible = enabled && isFarAway

  const [seenTail, setSeenTail] = useState(tailKey)
  if (seenTail !== tailKey) {
    setSeenTail(tailKey)
    if (visible && tailIsReply) setNewReply(true)
  }
  if (hasNewReply && !visible) setNewReply(false)

  useEffect(() => {
    if (!scrollEl || !enabled) return undefined
    let frame = 0
    const measure = () => {
      frame = 0
      const screens = distanceFromBottom(scrollEl) / scrollEl.clientHeight
      setFarAway((held) => screens > (held ? RETURN_WITHIN_SCREENS : 1))
    }
    const schedule = () => {
      frame ||= requestAnimationFrame(measure)
    }
    measure()
    const sizes = new ResizeObserver(schedule)
    for (const element of [scrollEl, ...scrollEl.children]) sizes.observe(element)
    scrollEl.addEventListener('scroll', schedule, { passive: true })
    return () => {
      cancelAnimationFrame(frame)
      sizes.disconnect()
      scrollEl.removeEventListener('scroll', schedule)
    }
  }, [scrollEl, enabled])

  useEffect(() => () => cancelJump.current?.(), [])

  const jump = useCallback(() => {
    cancelJump.current?.()
    setNewReply(false)
    if (!scrollEl) return
    const listening = new AbortController()
    let frame = 0
    let aims = 0
    const cancel = () => {
      cancelAnimationFrame(frame)
      listening.abort()
    }
    const aim = () => {
      aims += 1
      if (!scrollEl.isConnected || isAtLiveEnd(scrollEl) || aims > MOST_AIMS) {
        cancel()
        return
      }
      latest.current()
      frame = requestAnimationFrame(aim)
    }
    for (const type of ['wheel', 'touchstart', 'pointerdown'])
      scrollEl.addEventListener(type, cancel, { passive: true, signal: listening.signal })
    cancelJump.current = cancel
    latest.current()
    frame = requestAnimationFrame(aim)
  }, [scrollEl, latest])

  return { visible, hasNewReply, jump }
}
