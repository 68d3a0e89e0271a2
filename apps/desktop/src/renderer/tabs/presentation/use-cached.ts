import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'

/**
 * Reads what other screens have loaded, and follows it. Lighter than a switched-off query: it holds no entry in the cache, and leaves
 * the entry's way to be read again as it is. `find` answers the same as long as the cache does.
 */
export function useCached(find: ((cache: QueryClient) => unknown) | undefined): unknown {
  const client = useQueryClient()
  const subscribe = useCallback((listener: () => void) => client.getQueryCache().subscribe(listener), [client])
  return useSyncExternalStore(subscribe, () => find?.(client))
}
