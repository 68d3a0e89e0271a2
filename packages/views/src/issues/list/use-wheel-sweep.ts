import { useEffect, useRef, useState, type WheelEvent } from 'react'

/** In pixels. A slower wheel or finger may be bringing a row under the pointer. */
const FAST_STEP = 40
/** Less than it takes anybody to see a row and press it. */
const PAUSE_MS = 120

/** Whether a wheel sweeps rows past a resting pointer, faster than anybody could mean one of them. The handlers are for the scroller. */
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
    // One notch alone is no sweep.
    if (untilPause.current !== undefined) setSweeping(true)
    clearTimeout(untilPause.current)
    untilPause.current = window.setTimeout(end, PAUSE_MS)
  }
  return { isSweeping, handlers: { onWheel, onPointerMove: end } }
}
