import { hashQueryKey } from '@quorvel/core/cache/hash-query-key.ts'
import { useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * Returns a ref for the element around a page's lists. They scroll to the top when a filter or the order changes, so that
 * the first matches are in view. `chosen` holds these settings, and is compared by value.
 */
export function useTopAfterChange(...chosen: unknown[]): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null)
  const key = hashQueryKey(chosen)
  const shown = useRef(key)
  useLayoutEffect(() => {
    // React also runs this effect when a hidden tab is shown again. The list must stay where it is then.
    if (shown.current === key) return
    shown.current = key
    for (const list of ref.current?.querySelectorAll('[data-tab-scroll-root]') ?? []) list.scrollTop = 0
  }, [key])
  return ref
}
