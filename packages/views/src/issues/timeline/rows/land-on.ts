/** Rows around the target take their true heights while it comes near. */
const LONGEST_MS = 1500
const STILL_FRAMES = 6

const ownMoves = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const

/**
 * Brings an element into view and keeps it there while what lies around it is still being drawn. The person's own hand ends it. `find` is
 * asked again for each frame, as the element may yet have to be drawn.
 */
export function landOn(
  scroller: HTMLElement,
  find: () => Element | null,
  onLanded?: (element: Element) => void,
): () => void {
  const beganAt = performance.now()
  let [frame, still, lastTop] = [0, 0, Number.NaN]
  const stop = () => {
    cancelAnimationFrame(frame)
    for (const type of ownMoves) scroller.removeEventListener(type, stop)
  }
  const step = () => {
    const element = find()
    const top = element?.getBoundingClientRect().top ?? Number.NaN
    still = element && Math.abs(top - lastTop) < 1 ? still + 1 : 0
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
