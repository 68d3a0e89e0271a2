import { useRef, type PointerEvent } from 'react'

/** The distance in pixels after which a press counts as a drag instead of a tap. */
const DRAG_THRESHOLD_PX = 5

interface DragGesture {
  pointerId: number
  isTouch: boolean
  from: { x: number; y: number; left: number; top: number }
  isDrag: boolean
}

type Handler = (event: PointerEvent<HTMLElement>) => void

interface DragToScroll {
  onPointerDown: Handler
  onPointerMove: Handler
  onPointerUp: Handler
  onPointerCancel: Handler
}

/**
 * Returns event handlers for a scroll container whose content can be moved by dragging it with the mouse. On touch
 * screens, the browser does this itself.
 */
export function useDragToScroll({ onTap }: { onTap: () => void }): DragToScroll {
  const gesture = useRef<DragGesture>(undefined)
  return {
    onPointerDown: ({ button, pointerId, pointerType, clientX: x, clientY: y, currentTarget: box }) => {
      if (pointerType === 'mouse' && button !== 0) return
      const from = { x, y, left: box.scrollLeft, top: box.scrollTop }
      gesture.current = { pointerId, isTouch: pointerType === 'touch', from, isDrag: false }
    },
    onPointerMove: ({ pointerId, clientX, clientY, currentTarget: box }) => {
      const held = gesture.current
      if (held?.pointerId !== pointerId) return
      const [dx, dy] = [clientX - held.from.x, clientY - held.from.y]
      if (!held.isDrag) {
        if (Math.hypot(dx, dy) <= DRAG_THRESHOLD_PX) return
        held.isDrag = true
        if (!held.isTouch) box.setPointerCapture(pointerId)
      }
      if (held.isTouch) return
      box.scrollLeft = held.from.left - dx
      box.scrollTop = held.from.top - dy
    },
    onPointerUp: ({ pointerId, currentTarget: box }) => {
      const held = gesture.current
      if (held?.pointerId !== pointerId) return
      gesture.current = undefined
      if (box.hasPointerCapture(pointerId)) box.releasePointerCapture(pointerId)
      if (!held.isDrag) onTap()
    },
    onPointerCancel: ({ pointerId }) => {
      if (gesture.current?.pointerId === pointerId) gesture.current = undefined
    },
  }
}
