import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import type { Issue } from '../../types/issue.ts'
import { copiesIn, issueEntryIndex } from '../cache/entry-index.ts'
import { useCanonicalIssue } from './use-canonical-issue.ts'

/** An issue from a cached list, which has its title and properties but not its description. */
function listedIssue(cache: QueryClient, ws: string, issueId: string): Issue | undefined {
  const [entry] = issueEntryIndex(cache).holding(ws, issueId)
  return entry && copiesIn(entry, issueId)[0]
}

const nothing = () => () => {}

/**
 * One issue by its UUID, shown immediately if any cached list contains it. While `isWhole` is false, its description
 * and reactions haven't loaded yet. Don't show these fields, even if the record has them.
 */
export function useShownIssue(workspaceId: string, issueId: string) {
  const cache = useQueryClient()
  const { issue: whole, ...read } = useCanonicalIssue(workspaceId, issueId)
  const isWhole = whole !== undefined
  const subscribe = useCallback(
    (listener: () => void) =>
      cache.getQueryCache().subscribe((event) => {
        // Other events can be sent during a render, and don't contain new data.
        if (event.type === 'updated' && ['success', 'setState'].includes(event.action.type)) listener()
      }),
    [cache],
  )
  // Subscribes only while the issue is loading, because all data of the page is in this cache.
  const listed = useSyncExternalStore(isWhole ? nothing : subscribe, () =>
    isWhole ? undefined : listedIssue(cache, workspaceId, issueId),
  )
  return { ...read, issue: whole ?? listed, isWhole }
}
