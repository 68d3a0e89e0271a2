import type { Query, QueryClient } from '@tanstack/react-query'

/** Every cached entry that holds a copy of the issue. */
export function entriesHolding(_cache: QueryClient, _ws: string, _issueId: string): Query[] {
  throw new Error('Not built yet')
}
