/** Rows around the target take their true heights while it comes near. */
const LONGEST_MS = 1500
const STILL_FRAMES = 6

const ownMoves = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const

interface LandOptions {
  onLanded?: (element: Element) => void
  /** What holds the element, and renders it once it is in view. */
  findRow?: () => Element | null
}

/**
 * Scrolls to an element and keeps it in view while the rows around it are still being rendered. It stops as soon as the reader scrolls or
 * presses a key. `find` is called in each frame, because the element may not be there yet.
 */
export function landOn(
  scroller: HTMLElement,
  find: () => Element | null,
  { onLanded, findRow }: LandOptions = {},
): () => void {
  const beganAt = performance.now()
  let [frame, still, lastTop] = [0, 0, Number.NaN]
  const stop = () => {
    cancelAnimationFrame(frame)
    for (const type of ownMoves) scroller.removeEventListener(type, stop)
  }
  const step = () => {
    const target = find()
    const element = target ?? findRow?.() ?? null
    const top = element?.getBoundingClientRect().top ?? Number.NaN
    still = target && Math.abs(top - lastTop) < 1 ? still + 1 : 0
    const isTall = element && element.clientHeight > scroller.clientHeight / 2
    element?.scrollIntoView({ block: isTall ? 'start' : 'center' })
    lastTop = element?.getBoundingClientRect().top ?? Number.NaN
    if (still >= STILL_FRAMES || performance.now() - beganAt > LONGEST_MS) {
      stop()
      if (element) onLanded?.(element)
    } else frame = requestAnimationFrame(step)
  }
  for (const type of ownMoves) scroller.addEventListener(type, stop, { passive: true })
  frame = requestAnimationFrame(step)
  return stop
}
