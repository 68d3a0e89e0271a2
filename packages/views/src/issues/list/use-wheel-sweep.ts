import { useEffect, useRef, useState, type WheelEvent } from 'react'

/** Pixels per wheel event. With slower scrolling, the user may be aiming at a row. */
const FAST_STEP = 40
/** Shorter than the time in which somebody can see a row and click it. */
const PAUSE_MS = 120

/**
 * Detects that the wheel scrolls rows past the pointer too fast for the user to aim at one. Attach the handlers to
 * the scroller.
 */
export function useWheelSweep() {
  const [isSweeping, setSweeping] = useState(false)
  const untilPause = useRef<number>(undefined)
  useEffect(() => () => clearTimeout(untilPause.current), [])
  const end = () => {
    clearTimeout(untilPause.current)
    untilPause.current = undefined
    setSweeping(false)
  }
  const onWheel = ({ deltaY }: WheelEvent) => {
    if (Math.abs(deltaY) < FAST_STEP) return
    // A single wheel event isn't enough.
    if (untilPause.current !== undefined) setSweeping(true)
    clearTimeout(untilPause.current)
    untilPause.current = window.setTimeout(end, PAUSE_MS)
  }
  return { isSweeping, handlers: { onWheel, onPointerMove: end } }
}
