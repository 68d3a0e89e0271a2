import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import { distanceFromBottom, isAtLiveEnd } from './live-end.ts'

/**
 * The button appears when the end is more than one screen height away. It disappears when the distance is smaller than
 * this.
 */
const RETURN_WITHIN_SCREENS = 0.5
/** How often the scroll position is corrected during a jump. Rows are measured while scrolling, which moves the end. */
const MOST_AIMS = 30

interface JumpOptions {
  scrollEl: HTMLElement | null
  pinToLiveEnd: () => void
  enabled: boolean
  /** Changes when something is added at the end of the list. */
  tailKey: string | null
  tailIsReply: boolean
}

/** Controls the button that scrolls to the newest message. It appears when the user has scrolled far up. */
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
