import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useInsertionEffect } from 'react'

/**
 * Calls back when the component is removed, but not when its page is hidden behind another tab, which also ends other
 * effects.
 */
export function useOnClosed(callback: () => void): void {
  const latest = useLatest(callback)
  // React doesn't allow state updates during an insertion effect, so the callback runs after it.
  useInsertionEffect(() => () => void setTimeout(() => latest.current()), [latest])
}
