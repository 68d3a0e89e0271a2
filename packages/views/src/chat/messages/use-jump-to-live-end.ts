import { useEffect, useState } from 'react'
import { distanceFromBottom } from './live-end.ts'

/**
 * The button appears when the end is more than one screen height away. It disappears when the distance is smaller than
 * this.
 */
const RETURN_WITHIN_SCREENS = 0.5

interface JumpOptions {
  scrollEl: HTMLElement | null
  goToLiveEnd: () => void
  enabled: boolean
  /** Changes when something is added at the end of the list. */
  tailKey: string | null
  tailIsReply: boolean
}

/** Controls the button that scrolls to the newest message. It appears when the user has scrolled far up. */
export function useJumpToLiveEnd({ scrollEl, goToLiveEnd, enabled, tailKey, tailIsReply }: JumpOptions) {
  const [isFarAway, setFarAway] = useState(false)
  const [hasNewReply, setNewReply] = useState(false)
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

  const jump = () => {
    setNewReply(false)
    goToLiveEnd()
  }
  return { visible, hasNewReply, jump }
}
