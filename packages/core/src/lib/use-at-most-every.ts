import { useEffect, useRef, useState } from 'react'

/** A value that changes all the time, for what costs much to draw: it follows at most once in `intervalMs`, and misses no last change. */
export function useAtMostEvery<Value>(value: Value, intervalMs: number): Value {
  const [shown, show] = useState(value)
  const shownAt = useRef(0)
  useEffect(() => {
    if (value === shown) return undefined
    const wait = Math.max(0, shownAt.current + intervalMs - performance.now())
    const timer = setTimeout(() => {
      shownAt.current = performance.now()
      show(() => value)
    }, wait)
    return () => clearTimeout(timer)
  }, [value, shown, intervalMs])
  return shown
}
