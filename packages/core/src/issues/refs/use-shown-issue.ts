import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import type { Issue } from '../../types/issue.ts'
import { copiesIn, issueEntryIndex } from '../cache/entry-index.ts'
import { useCanonicalIssue } from './use-canonical-issue.ts'

/** An issue as some list holds it: with its title and properties, and without its text. */
function listedIssue(cache: QueryClient, ws: string, issueId: string): Issue | undefined {
  const [entry] = issueEntryIndex(cache).holding(ws, issueId)
  return entry && copiesIn(entry, issueId)[0]
}

const nothing = () => () => {}

/**
 * One issue by its UUID, at once if any list on the way here has shown it. Until `isWhole`, its description and reactions are still to
 * come, whatever the record says.
 */
export function useShownIssue(workspaceId: string, issueId: string) {
  const cache = useQueryClient()
  const { issue: whole, ...read } = useCanonicalIssue(workspaceId, issueId)
  const isWhole = whole !== undefined
  const subscribe = useCallback(
    (listener: () => void) =>
      cache.getQueryCache().subscribe((event) => {
        // Others come while a page is being drawn, and bring no new records.
        if (event.type === 'updated' && ['success', 'setState'].includes(event.action.type)) listener()
      }),
    [cache],
  )
  // Followed only while the issue loads: the whole page lies in this cache.
  const listed = useSyncExternalStore(isWhole ? nothing : subscribe, () =>
    isWhole ? undefined : listedIssue(cache, workspaceId, issueId),
  )
  return { ...read, issue: whole ?? listed, isWhole }
}
