import type { UseQueryResult } from '@tanstack/react-query'
import { useCallback, useRef, useState } from 'react'
import { ApiError } from '../../api/api-error.ts'

/** Whether an error means that the issue doesn't exist or the user has no access. Other errors may be temporary. */
export const isUnavailable = (error: unknown): boolean =>
  error instanceof ApiError && [401, 403, 404].includes(error.status)

/**
 * The record of a query. Undefined if it is gone or the user has lost access to it, although a failed refetch leaves the
 * old data in the cache.
 */
export const visibleRecord = <Data>({ data, error }: Pick<UseQueryResult<Data>, 'data' | 'error'>): Data | undefined =>
  isUnavailable(error) ? undefined : data

type Read = Pick<UseQueryResult, 'data' | 'isError' | 'error' | 'isFetching' | 'refetch'>

export interface IssueReadState {
  notFound: boolean
  /** Stays true during a retry, so that the page layout doesn't jump. */
  loadFailed: boolean
  isRetrying: boolean
  retry: () => void
}

/**
 * The loading state of an issue. Once data is available, it doesn't count as failed, but it becomes unavailable when the
 * issue is deleted or the user loses access to it.
 */
export function useIssueReadState(workspaceId: string, id: string, read: Read): IssueReadState {
  const scope = JSON.stringify([workspaceId, id])
  const pending = useRef<{ scope: string } | null>(null)
  const [retrying, setRetrying] = useState<{ scope: string } | null>(null)

  const isMissing = read.data === undefined
  // A failed refetch leaves the old data in the cache.
  const notFound = read.isError && isUnavailable(read.error)
  const isRetrying = retrying?.scope === scope
  const loadFailed = isMissing && ((read.isError && !notFound) || isRetrying)

  const { isFetching, refetch } = read
  const retry = useCallback(() => {
    if (!loadFailed || isFetching || pending.current?.scope === scope) return
    const attempt = { scope }
    pending.current = attempt
    setRetrying(attempt)
    void refetch({ cancelRefetch: false }).finally(() => {
      if (pending.current === attempt) pending.current = null
      setRetrying((current) => (current === attempt ? null : current))
    })
  }, [loadFailed, isFetching, refetch, scope])

  return { notFound, loadFailed, isRetrying, retry }
}
