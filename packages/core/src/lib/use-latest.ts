import { useInsertionEffect, useRef } from 'react'

/**
 * What the last render gave, for listeners and callbacks that stay the same. It is new before any other effect runs, also a cleanup.
 * What only an effect calls takes `useEffectEvent` instead.
 */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value)
  useInsertionEffect(() => {
    latest.current = value
  })
  return latest
}
