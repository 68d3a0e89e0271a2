import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useInsertionEffect } from 'react'

/**
 * Calls back when the component is removed, but not when its page is hidden behind another tab, which also ends other
 * effects.
 */
export function useOnClosed(callback: () => void): void {
  const latest = useLatest(callback)
  // The timeout is needed because insertion effects must not update state.
  useInsertionEffect(() => () => void setTimeout(() => latest.current()), [latest])
}
