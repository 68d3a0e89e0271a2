import { useQoderEnvironments } from '@quorvel/core/runtimes/qoder-queries.ts'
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
    const question = new AbortController()
    const { signal } = question
    const ask = () => mutate({ token, baseUrl, signal }, { onSuccess: (found) => !signal.aborted && find(found) })
    // Wait for a pause in typing. The stored token can be used immediately.
    const timer = setTimeout(ask, token ? TYPING_PAUSE_MS : 0)
    return () => {
      clearTimeout(timer)
      question.abort()
    }
  }, [token, baseUrl, isPossible, mutate, reset])
  return {
    environments: data,
    error,
    isPending,
    refresh: () => mutate({ token, baseUrl }, { onSuccess: find }),
  }
}
