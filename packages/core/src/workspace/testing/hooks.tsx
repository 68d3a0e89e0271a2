import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { renderHook } from 'vitest-browser-react'
import { createQueryClient } from '../../platform/query-client.ts'

/** The application's own cache, which fails at once. */
export function createTestCache(): QueryClient {
  const cache = createQueryClient()
  const defaults = cache.getDefaultOptions()
  cache.setDefaultOptions({ ...defaults, queries: { ...defaults.queries, retry: false } })
  return cache
}

/** Runs a hook on a cache. `current` is what it answers now. */
export async function runHook<T>(cache: QueryClient, hook: () => T): Promise<{ readonly current: T }> {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  )
  return (await renderHook(hook, { wrapper })).result
}
