import { useQoderEnvironments } from '@quorvel/core/runtimes/qoder-queries.ts'
import { searchLater } from '@quorvel/core/search/search-later.ts'
import { useEffect, useEffectEvent } from 'react'

export interface Environment {
  id: string
  name: string
}

interface EnvironmentLookupOptions {
  wsId: string
  /** The trimmed access token. If empty, the server uses the stored one. */
  token: string
  baseUrl: string
  /** Whether there is a typed or stored token for the request. */
  isPossible: boolean
  onStart?: () => void
  onFound: (environments: readonly Environment[]) => void
}

const TYPING_PAUSE_MS = 600

/** Fetches the service's environments whenever the token or region changes. Responses to earlier requests are ignored. */
export function useEnvironmentLookup({ wsId, token, baseUrl, isPossible, onStart, onFound }: EnvironmentLookupOptions) {
  const { mutate, reset, data, error, isPending } = useQoderEnvironments(wsId)
  const start = useEffectEvent(() => onStart?.())
  const find = useEffectEvent((environments: readonly Environment[]) => onFound(environments))
  useEffect(() => {
    reset()
    start()
    if (!isPossible) return undefined
    return searchLater(
      async (signal) => mutate({ token, baseUrl, signal }, { onSuccess: (found) => !signal.aborted && find(found) }),
      // While a token is being typed, wait for a pause. An empty one stands for the stored token, which is complete.
      token ? TYPING_PAUSE_MS : 0,
    )
  }, [token, baseUrl, isPossible, mutate, reset])
  return {
    environments: data,
    error,
    isPending,
    refresh: () => mutate({ token, baseUrl }, { onSuccess: find }),
  }
}
