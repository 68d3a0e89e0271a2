import { useCallback, useEffect, useRef, useState } from 'react'
import { endTimelineScroll } from './scroll-to-comment.ts'
import { listenForUserScroll } from './user-scroll.ts'

/** The distances from the end at which the reader counts as away, and as back again. */
const LEAVE_PX = 320
const RETURN_PX = 120
/** The jump follows the end for this long, because images may still be loading. */
const JUMP_FOLLOW_MS = 1500

const distanceToEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight

const isAway = (container: HTMLElement, wasAway: boolean) => distanceToEnd(container) > (wasAway ? RETURN_PX : LEAVE_PX)

/** The elements that determine the container's height, descending through those with `display: contents`. */
const boxesOf = (container: Element): Element[] =>
  [...container.children].flatMap((child) =>
    getComputedStyle(child).display === 'contents' ? boxesOf(child) : [child],
  )

/** Whether the reader has scrolled away from the latest comments, and a function that scrolls back to them. */
export function useJumpToLatest(container: HTMLElement | null): { away: boolean; jump: () => void } {
  const [away, setAway] = useState(false)
  useEffect(() => {
    if (!container) return undefined
    // Scroll and resize events are dispatched after layout, so measuring is cheap.
    const measure = () => setAway((wasAway) => isAway(container, wasAway))
    measure()
    container.addEventListener('scroll', measure, { passive: true })
    const sizes = new ResizeObserver(measure)
    for (const element of [container, ...boxesOf(container)]) sizes.observe(element)
    return () => {
      container.removeEventListener('scroll', measure)
      sizes.disconnect()
    }
  }, [container])

  const stop = useRef<() => void>(undefined)
  useEffect(() => () => stop.current?.(), [])
  const jump = useCallback(() => {
    if (!container) return
    stop.current?.()
    endTimelineScroll(container)
    const deadline = performance.now() + JUMP_FOLLOW_MS
    let frame = 0
    const end = () => {
      cancelAnimationFrame(frame)
      stopListening()
    }
    const stopListening = listenForUserScroll(container, end)
    const follow = () => {
      if (distanceToEnd(container) > 1) container.scrollTop = container.scrollHeight
      if (container.isConnected && performance.now() < deadline) frame = requestAnimationFrame(follow)
      else end()
    }
    stop.current = end
    follow()
  }, [container])
  return { away: away && container !== null, jump }
}
