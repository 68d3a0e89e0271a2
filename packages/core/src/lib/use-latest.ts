import { useInsertionEffect, useRef } from 'react'

/**
 * The value of the last render, for listeners and callbacks with a stable identity. It is updated before other effects
 * and their cleanups run. For functions that are only called from effects, use `useEffectEvent` instead.
 */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value)
  useInsertionEffect(() => {
    latest.current = value
  })
  return latest
}
