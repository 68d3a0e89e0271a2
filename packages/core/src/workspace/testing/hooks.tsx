import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { renderHook } from 'vitest-browser-react'
import { createQueryClient } from '../../platform/query-client.ts'

/** The application's query client, but without retries. */
export function createTestCache(): QueryClient {
  const cache = createQueryClient()
  const defaults = cache.getDefaultOptions()
  cache.setDefaultOptions({ ...defaults, queries: { ...defaults.queries, retry: false } })
  return cache
}

/** Renders a hook with a query client. `current` is its latest return value. */
export async function runHook<T>(cache: QueryClient, hook: () => T): Promise<{ readonly current: T }> {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  )
  return (await renderHook(hook, { wrapper })).result
}
