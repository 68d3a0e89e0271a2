import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { cachedIssueByIdentifier } from '@quorvel/core/issues/refs/cached-issue.ts'
import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'

/** The first part of a path below a page, such as the issue of an issue's page. */
export function segmentUnder(page: string, pathname: string): string | null {
  if (!pathname.startsWith(`${page}/`)) return null
  const [segment = ''] = pathname.slice(page.length + 1).split('/')
  return segment ? decodeRouteParam(segment) : null
}

const readIssue = (cache: QueryClient, wsId: string, ref: string) =>
  (isIssueUuid(ref) ? undefined : cachedIssueByIdentifier(cache, wsId, ref)) ??
  cache.getQueryData<Issue>(issueKeys.detail(wsId, ref))

/** Returns the issue for the id or identifier in a URL, once its page has loaded it. Sends no request. */
export function useOpenIssue(wsId: string, ref: string | null): Issue | undefined {
  const cache = useQueryClient()
  const subscribe = useCallback(
    (listener: () => void) =>
      cache.getQueryCache().subscribe(({ type, query: { queryKey } }) => {
        if (type === 'updated' && queryKey[2] === 'detail' && queryKey[1] === wsId) listener()
      }),
    [cache, wsId],
  )
  return useSyncExternalStore(subscribe, () => (ref ? readIssue(cache, wsId, ref) : undefined))
}
