import { startTransition, useEffect, useRef, useState } from 'react'

/**
 * Throttles a value that changes often: updates at most once per `intervalMs`, and always ends with the latest value.
 */
export function useAtMostEvery<Value>(value: Value, intervalMs: number): Value {
  const [shown, show] = useState(value)
  const shownAt = useRef(0)
  useEffect(() => {
    if (value === shown) return undefined
    const wait = Math.max(0, shownAt.current + intervalMs - performance.now())
    const timer = setTimeout(() => {
      shownAt.current = performance.now()
      startTransition(() => show(() => value))
    }, wait)
    return () => clearTimeout(timer)
  }, [value, shown, intervalMs])
  return shown
}
