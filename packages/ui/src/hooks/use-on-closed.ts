import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useInsertionEffect, useRef, type RefObject } from 'react'

/**
 * Calls back when the component is removed, but not when its page is hidden behind another tab, which also ends other
 * effects.
 */
export function useOnClosed(callback: () => void): void {
  const latest = useLatest(callback)
  // React doesn't allow state updates during an insertion effect, so the callback runs after it.
  useInsertionEffect(() => () => void setTimeout(() => latest.current()), [latest])
}

/**
 * Whether the component has been removed. Check it after a request: the person may have cancelled the dialog meanwhile, so
 * its response must neither close the next dialog nor open a page.
 */
export function useIsClosed(): RefObject<boolean> {
  const isClosed = useRef(false)
  useOnClosed(() => {
    isClosed.current = true
  })
  return isClosed
}
