import { useEffect, useState } from 'react'

/**
 * Returns the value once it hasn't changed for `delayMs`. `idle` is a value that applies without the delay, such as an
 * empty text. It is also returned until another value has settled. Without `idle`, the first value applies immediately.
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
