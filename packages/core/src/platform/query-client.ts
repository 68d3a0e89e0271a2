import {
  focusManager,
  MutationCache,
  type MutationOptions,
  type MutationState,
  QueryClient,
} from '@tanstack/react-query'
import { ApiError } from '../api/api-error.ts'
import { hashQueryKey } from '../cache/hash-query-key.ts'
import { getRequestWorkspace, inWorkspace } from './workspace-identity.ts'

const INBOX_RETRIES = 3
const INBOX_RETRY_CAP_MS = 30_000

/** Retries temporary errors, but not a refusal by the server. */
export function inboxQueryRetry(failureCount: number, error: unknown): boolean {
  const isTemporary = !(error instanceof ApiError) || error.status >= 500 || [408, 429].includes(error.status)
  return isTemporary && failureCount < INBOX_RETRIES
}

/**
 * Respects the server's `Retry-After`, and adds a random delay so that windows that failed together don't retry
 * together.
 */
export function inboxQueryRetryDelay(failureCount: number, error: unknown, random: () => number = Math.random): number {
  const backoff = Math.min(1000 * 2 ** failureCount, INBOX_RETRY_CAP_MS)
  const asked = (error as Partial<ApiError> | null)?.retryAfterMs ?? 0
  return Math.round(Math.max(backoff, asked) * (1 + 0.25 * random()))
}

/**
 * Sends the request of each mutation to the workspace in which the mutation began, even if the window has switched to
 * another one in the meantime.
 */
class WorkspaceMutationCache extends MutationCache {
  override build<Answer, Failure, Input, Context>(
    client: QueryClient,
    options: MutationOptions<Answer, Failure, Input, Context>,
    state?: MutationState<Answer, Failure, Input, Context>,
  ) {
    const workspace = getRequestWorkspace()
    const mutation = super.build(client, options, state)
    const setOptions = mutation.setOptions.bind(mutation)
    // Wraps `setOptions`, because a component that renders while its mutation waits in a queue replaces the options.
    // The new `mutationFn` must use the same workspace.
    mutation.setOptions = ({ mutationFn, ...others }) =>
      setOptions({
        ...others,
        ...(mutationFn && { mutationFn: (...args) => inWorkspace(workspace, () => mutationFn(...args)) }),
      })
    mutation.setOptions(mutation.options)
    return mutation
  }
}

/** By default, only a window that was hidden counts as focused again. On a desktop, windows are often side by side. */
function watchWindowFocus(): void {
  if (typeof window === 'undefined') return
  focusManager.setEventListener((onFocus) => {
    const stop = new AbortController()
    for (const type of ['visibilitychange', 'focus'])
      window.addEventListener(type, () => onFocus(), { signal: stop.signal })
    return () => stop.abort()
  })
}

export function createQueryClient(): QueryClient {
  watchWindowFocus()
  const client = new QueryClient({
    mutationCache: new WorkspaceMutationCache(),
    defaultOptions: {
      queries: {
        queryKeyHashFn: hashQueryKey,
        staleTime: Infinity, // realtime events mark changed data as stale
        refetchOnWindowFocus: false,
        gcTime: 10 * 60_000,
        retry: 1,
        // Sends requests even without a network, because the server may run on this machine.
        networkMode: 'always',
        refetchOnReconnect: 'always', // `true` would skip queries that never become stale
      },
      mutations: {
        retry: false,
        networkMode: 'always',
        // How long a finished mutation is kept after its component has unmounted. Short, because variables can contain
        // secrets. Not 0, because a pending mutation without a component is checked at this interval.
        gcTime: 1000,
      },
    },
  })
  client.setQueryDefaults(['issues'], { meta: { waitsForSight: true } })
  client.setQueryDefaults(['inbox'], {
    retry: inboxQueryRetry,
    retryDelay: (failureCount, error) => inboxQueryRetryDelay(failureCount, error),
  })
  return client
}
