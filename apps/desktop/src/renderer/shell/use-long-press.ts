import { useCallback, useEffect, useRef, type PointerEvent } from 'react'

const LONG_PRESS_DURATION_MS = 450
const LONG_PRESS_MOVE_TOLERANCE_PX = 8

/**
 * Detects a long press. Call `consumeClick` in the click handler: it returns true for the click that ends a long press.
 */
export function useLongPress(disabled: boolean, onLongPress: (element: HTMLElement) => void) {
  const press = useRef<{ timer: ReturnType<typeof setTimeout>; x: number; y: number }>(null)
  const swallowsClick = useRef(false)

  const cancel = useCallback(() => {
    clearTimeout(press.current?.timer)
    press.current = null
  }, [])
  useEffect(() => cancel, [cancel])

  return {
    onPointerDown({ button, clientX, clientY, currentTarget }: PointerEvent<HTMLElement>) {
      if (disabled || button !== 0) return
      cancel()
      swallowsClick.current = false
      const timer = setTimeout(() => {
        press.current = null
        swallowsClick.current = true
        onLongPress(currentTarget)
      }, LONG_PRESS_DURATION_MS)
      press.current = { timer, x: clientX, y: clientY }
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (!press.current) return
      const { x, y } = press.current
      if (Math.max(Math.abs(clientX - x), Math.abs(clientY - y)) > LONG_PRESS_MOVE_TOLERANCE_PX) cancel()
    },
    onPointerUp: cancel,
    onPointerCancel: cancel,
    onPointerLeave: cancel,
    consumeClick: (): boolean => {
      const isSwallowed = swallowsClick.current
      swallowsClick.current = false
      return isSwallowed
    },
  }
}
