import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'

/**
 * Reads cached query data and re-renders when it changes. Unlike `useQuery` with `enabled: false` it creates no
 * observer, so the entry's garbage collection and refetching stay unaffected. `find` must return the same
 * reference while the cache is unchanged.
 */
export function useCached(find: ((cache: QueryClient) => unknown) | undefined): unknown {
  const client = useQueryClient()
  const subscribe = useCallback((listener: () => void) => client.getQueryCache().subscribe(listener), [client])
  return useSyncExternalStore(subscribe, () => find?.(client))
}
