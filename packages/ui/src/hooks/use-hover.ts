import { useRef, type PointerEvent } from 'react'

/**
 * Returns handlers for an element that opens something while the pointer is over it. `enter` is only called once the pointer
 * moves there. The browser also fires `pointerenter` when the page moves under a resting pointer, for example while
 * somebody is typing.
 */
export function useHover(enter: (event: PointerEvent) => void, leave: () => void) {
  const isOver = useRef(false)
  return {
    onPointerMove: (event: PointerEvent) => {
      if (isOver.current) return
      isOver.current = true
      enter(event)
    },
    onPointerLeave: () => {
      isOver.current = false
      leave()
    },
  }
}
