import { useEffect, useLayoutEffect, useRef } from 'react'

/**
 * During scrolling, the virtual list keeps the visible rows in place itself. It stops doing so at this time after the
 * last scroll event.
 */
const SCROLL_REST_MS = 50
/**
 * After rows were added at the top, the list corrects its scroll position over several frames. The position must be
 * stable for this number of frames.
 */
const STEADY_FRAMES = 4

interface Anchor {
  row: Element
  /** The distance between the row and the top of the window. */
  top: number
}

/** Returns the first visible row. */
function findAnchor(scroller: HTMLElement): Anchor | undefined {
  const edge = scroller.getBoundingClientRect().top
  for (const row of scroller.querySelectorAll('[data-qv="chat-message"]')) {
    const { top, bottom } = row.getBoundingClientRect()
    if (bottom > edge + 1) return { row, top }
  }
  return undefined
}

/**
 * Keeps the visible rows in place when rows above them are added or change their height. Has no effect while the user
 * is scrolling. `firstIndex` must change when rows are added at the top.
 */
export function useSteadyView(scroller: HTMLElement | null, isFollowing: () => boolean, firstIndex: number): void {
  const start = useRef<() => void>(undefined)
  // Starts before the list itself scrolls, because that would count as scrolling by the user.
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- a new `firstIndex` means that rows were added at the top
  useLayoutEffect(() => start.current?.(), [firstIndex])
  useEffect(() => {
    const content = scroller?.firstElementChild
    if (!scroller || !content) return undefined
    let anchor = findAnchor(scroller)
    let scrolledAt = 0
    let frame = 0
    let steadyFrames = 0
    /** Whether the scrollbar is pressed. Dragging it causes only scroll events. */
    let isPressed = false
    const listening = new AbortController()
    const { signal } = listening

    const stop = () => {
      cancelAnimationFrame(frame)
      frame = 0
    }
    const hold = () => {
      frame = 0
      if (isFollowing()) return
      // The list has unmounted the row, so the first visible one is held instead.
      if (!anchor?.row.isConnected) anchor = findAnchor(scroller)
      if (!anchor) return
      const shift = anchor.row.getBoundingClientRect().top - anchor.top
      if (Math.abs(shift) >= 1) {
        scroller.scrollBy({ top: shift, behavior: 'instant' })
        steadyFrames = 0
      } else steadyFrames += 1
      if (steadyFrames < STEADY_FRAMES) frame = requestAnimationFrame(hold)
    }
    start.current = () => {
      if (isFollowing() || isPressed) return
      steadyFrames = 0
      frame ||= requestAnimationFrame(hold)
    }
    const sizes = new ResizeObserver(() => {
      if (performance.now() - scrolledAt >= SCROLL_REST_MS) start.current?.()
      // A row that grows during scrolling can move the others. They stay there, and the next message must not move them back.
      else if (frame === 0) anchor = findAnchor(scroller)
    })
    sizes.observe(content)
    const remember = ({ target }: Event) => {
      if (target !== scroller || frame !== 0) return
      scrolledAt = performance.now()
      anchor = findAnchor(scroller)
    }
    // The capture phase is used, so that the position is stored before the list renders other rows.
    scroller.addEventListener('scroll', remember, { passive: true, capture: true, signal })
    const yieldToUser = () => {
      scrolledAt = performance.now()
      stop()
    }
    for (const type of ['wheel', 'touchmove', 'keydown', 'pointerdown'])
      scroller.addEventListener(type, yieldToUser, { passive: true, signal })
    scroller.addEventListener('pointerdown', ({ target }) => (isPressed = target === scroller), { signal })
    for (const type of ['pointerup', 'pointercancel'])
      window.addEventListener(type, () => (isPressed = false), { signal, capture: true })
    return () => {
      stop()
      start.current = undefined
      sizes.disconnect()
      listening.abort()
    }
  }, [scroller, isFollowing])
}
