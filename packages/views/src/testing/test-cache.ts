import { QueryClient } from '@tanstack/react-query'

/** A query client without retries that never refetches the data a test has put into it. */
export const testCache = () =>
  new QueryClient({
    defaultOptions: {
      queries: { retry: false, staleTime: Infinity },
      // As in the application, where a write fails offline instead of waiting, and soon leaves the cache.
      mutations: { networkMode: 'always', gcTime: 1000 },
    },
  })
