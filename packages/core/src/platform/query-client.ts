import { QueryClient } from '@tanstack/react-query'
import { ApiError } from '../api/api-error.ts'
import { hashQueryKey } from '../cache/hash-query-key.ts'

const INBOX_RETRIES = 3
const INBOX_RETRY_CAP_MS = 30_000

/** A refusal stays a refusal; anything that can pass by itself is tried again. */
export function inboxQueryRetry(failureCount: number, error: unknown): boolean {
  const canPass = !(error instanceof ApiError) || error.status >= 500 || [408, 429].includes(error.status)
  return canPass && failureCount < INBOX_RETRIES
}

/** Never earlier than the server asks for, and spread out, so that windows that failed together don't come back together. */
export function inboxQueryRetryDelay(failureCount: number, error: unknown, random: () => number = Math.random): number {
  const backoff = Math.min(1000 * 2 ** failureCount, INBOX_RETRY_CAP_MS)
  const asked = (error as Partial<ApiError> | null)?.retryAfterMs ?? 0
  return Math.round(Math.max(backoff, asked) * (1 + 0.25 * random()))
}

export function createQueryClient(): QueryClient {
  const client = new QueryClient({
    defaultOptions: {
      queries: {
        queryKeyHashFn: hashQueryKey,
        staleTime: Infinity, // realtime events say when something changed
        gcTime: 10 * 60_000,
        retry: 1,
        refetchOnWindowFocus: false,
        // The server may run on this very machine, so a missing network is no reason to wait.
        networkMode: 'always',
        refetchOnReconnect: 'always', // `true` would leave out what never goes stale
      },
      mutations: { retry: false, networkMode: 'always' },
    },
  })
  client.setQueryDefaults(['issues'], { meta: { waitsForSight: true } })
  client.setQueryDefaults(['inbox'], {
    retry: inboxQueryRetry,
    retryDelay: (failureCount, error) => inboxQueryRetryDelay(failureCount, error),
  })
  return client
}
