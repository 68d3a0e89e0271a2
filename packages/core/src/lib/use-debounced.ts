import { useEffect, useState } from 'react'

/**
 * The value once it has stayed the same for `delayMs`.
 * @param idle Applies without the delay, and is the value before the first one has settled. Without it the first value counts at once.
 */
export function useDebounced<Value>(value: Value, delayMs: number, idle?: Value): Value {
  const [settled, settle] = useState(idle ?? value)
  const isIdle = idle !== undefined && value === idle
  if (isIdle && settled !== value) settle(value)
  useEffect(() => {
    if (isIdle) return undefined
    const timer = setTimeout(() => settle(value), delayMs)
    return () => clearTimeout(timer)
  }, [value, isIdle, delayMs])
  return isIdle ? value : settled
}
