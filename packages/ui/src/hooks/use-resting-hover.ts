import { useRef, type PointerEvent } from 'react'

/** How long the pointer must rest on the element before its toolbar opens. */
const REST_MS = 150
/** How long the toolbar stays open after the pointer has left the element, so that the pointer can reach the toolbar. */
const LEAVE_MS = 400

/**
 * Returns handlers for an element whose toolbar covers the text above it. `enter` is only called once the pointer rests on
 * the element. A pointer that moves across it may be on its way to that text, where an open toolbar would take the click.
 */
export function useRestingHover(enter: (event: PointerEvent) => void, leave: () => void) {
  const timer = useRef<number>(undefined)
  const callLater = (action: () => void, delay: number) => {
    clearTimeout(timer.current)
    timer.current = window.setTimeout(action, delay)
  }
  return {
    onPointerMove: (event: PointerEvent) => callLater(() => enter(event), REST_MS),
    onPointerLeave: () => callLater(leave, LEAVE_MS),
  }
}
