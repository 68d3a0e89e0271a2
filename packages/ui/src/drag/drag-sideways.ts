import type { PointerEvent as ReactPointerEvent } from 'react'

/** Smaller movements count as a click, not as a drag. */
export const RESIZE_DRAG_THRESHOLD = 3

interface SidewaysDrag {
  /** Called once, before the first `onMove`. */
  onStart: () => void
  /** Receives the distance from the press, in pixels. */
  onMove: (distance: number) => void
  /** Called in any case, also if the pointer hasn't moved. */
  onEnd: () => void
}

/** Follows the pointer from the press on an edge to its release, anywhere in the window. */
export function dragSideways(press: ReactPointerEvent<HTMLElement>, { onStart, onMove, onEnd }: SidewaysDrag): void {
  press.preventDefault()
  press.stopPropagation()
  const { currentTarget: edge, pointerId, clientX: from } = press
  const drag = new AbortController()
  const { signal } = drag
  let isMoving = false
  const move = ({ pointerId: mover, clientX }: PointerEvent) => {
    const distance = clientX - from
    if (mover !== pointerId || (!isMoving && Math.abs(distance) < RESIZE_DRAG_THRESHOLD)) return
    if (!isMoving) onStart()
    isMoving = true
    onMove(distance)
  }
  const end = () => {
    if (signal.aborted) return
    drag.abort()
    if (edge.hasPointerCapture(pointerId)) edge.releasePointerCapture(pointerId)
    onEnd()
  }
  addEventListener('pointermove', move, { signal })
  for (const type of ['pointerup', 'pointercancel', 'blur']) addEventListener(type, end, { signal })
  edge.addEventListener('lostpointercapture', end, { signal })
  edge.setPointerCapture(pointerId)
}
