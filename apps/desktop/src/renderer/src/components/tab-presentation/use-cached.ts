import { hashKey, useQueryClient, type QueryKey } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'

/**
 * Reads what other screens have loaded, and follows it. Lighter than a switched-off query: it holds no entry in the cache, and leaves
 * the entry's way to be read again as it is.
 */
export function useCached(key: QueryKey | undefined): unknown {
  const cache = useQueryClient().getQueryCache()
  const subscribe = useCallback((listener: () => void) => cache.subscribe(listener), [cache])
  const hash = key && hashKey(key)
  return useSyncExternalStore(subscribe, () => (hash === undefined ? undefined : cache.get(hash)?.state.data))
}
