import type { PointerEvent } from 'react'
import { followPointer } from './follow-pointer.ts'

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
export function dragSideways(press: PointerEvent<HTMLElement>, { onStart, onMove, onEnd }: SidewaysDrag): void {
  press.preventDefault()
  press.stopPropagation()
  const { currentTarget: edge, pointerId, clientX: from } = press
  const drag = new AbortController()
  let isMoving = false
  const end = () => {
    if (drag.signal.aborted) return
    drag.abort()
    if (edge.hasPointerCapture(pointerId)) edge.releasePointerCapture(pointerId)
    onEnd()
  }
  followPointer(press.nativeEvent, drag.signal, {
    move({ clientX }) {
      const distance = clientX - from
      if (!isMoving && Math.abs(distance) < RESIZE_DRAG_THRESHOLD) return
      if (!isMoving) onStart()
      isMoving = true
      onMove(distance)
    },
    drop: end,
    cancel: end,
  })
  edge.addEventListener('lostpointercapture', end, { signal: drag.signal })
  edge.setPointerCapture(pointerId)
}
