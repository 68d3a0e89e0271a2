import type { QueryClient, QueryKey } from '@tanstack/react-query'

/** Refreshes each of these entries once. */
export function invalidateStaleListKeys(_cache: QueryClient, _keys: readonly QueryKey[]): void {
  throw new Error('Not built yet')
}
