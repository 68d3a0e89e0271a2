import { useEffect } from 'react'

/** While somebody scrolls, the virtual list keeps the view in place by itself. It forgets so long after the last scroll event. */
const SCROLL_REST_MS = 50
/** The list corrects its own position over a few frames after rows were put above. */
const STEADY_FRAMES = 4

interface Anchor {
  row: Element
  /** Its distance from the top of the window. */
  top: number
}

/** The first row that the reader can see. */
function findAnchor(scroller: HTMLElement): Anchor | undefined {
  const edge = scroller.getBoundingClientRect().top
  for (const row of scroller.querySelectorAll('[data-qv="chat-message"]')) {
    const { top, bottom } = row.getBoundingClientRect()
    if (bottom > edge + 1) return { row, top }
  }
  return undefined
}

/** Keeps what a resting reader sees in place while rows above it come or change their height. */
export function useSteadyView(scroller: HTMLElement | null, isFollowing: () => boolean): void {
  useEffect(() => {
    const content = scroller?.firstElementChild
    if (!scroller || !content) return undefined
    let anchor = findAnchor(scroller)
    let scrolledAt = 0
    let frame = 0
    let steadyFrames = 0
    const listening = new AbortController()
    const { signal } = listening

    const stop = () => {
      cancelAnimationFrame(frame)
      frame = 0
    }
    const hold = () => {
      frame = 0
      if (!anchor?.row.isConnected || isFollowing()) return
      const shift = anchor.row.getBoundingClientRect().top - anchor.top
      if (Math.abs(shift) >= 1) {
        scroller.scrollBy({ top: shift, behavior: 'instant' })
        steadyFrames = 0
      } else steadyFrames += 1
      if (steadyFrames < STEADY_FRAMES) frame = requestAnimationFrame(hold)
    }
    const sizes = new ResizeObserver(() => {
      if (performance.now() - scrolledAt < SCROLL_REST_MS || isFollowing()) return
      steadyFrames = 0
      frame ||= requestAnimationFrame(hold)
    })
    sizes.observe(content)
    const remember = ({ target }: Event) => {
      if (target !== scroller || frame !== 0) return
      scrolledAt = performance.now()
      anchor = findAnchor(scroller)
    }
    // In the capture phase, before the list renders other rows.
    scroller.addEventListener('scroll', remember, { passive: true, capture: true, signal })
    for (const type of ['wheel', 'touchmove', 'keydown', 'pointerdown'])
      scroller.addEventListener(type, stop, { passive: true, signal })
    return () => {
      stop()
      sizes.disconnect()
      listening.abort()
    }
  }, [scroller, isFollowing])
}
