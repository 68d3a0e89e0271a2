import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { hashQueryKey } from '../../cache/hash-query-key.ts'
import { refresh } from '../../cache/entries.ts'
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { issueKeys } from '../keys.ts'

/**
 * Waits only for the refetch of the open issue, so that a dialog closes when the new relation is visible. All other
 * issues are refetched in the background.
 */
export function refreshAfterBlockerWrite(cache: QueryClient, ws: string, issueId: string): Promise<void> {
  const detail = issueKeys.detail(ws, issueId)
  const shown = cache.invalidateQueries({ queryKey: detail, exact: true })
  const hash = hashQueryKey(detail)
  refresh(cache, issueKeys.all(ws), { only: (key) => hashQueryKey(key) !== hash })
  return shown
}

/** The ids of issues to add to an issue's blockers, or to remove from them. */
export type BlockerChange = { blocked_by: string[] } | { remove_blocked_by: string[] }

export function useUpdateIssueBlockers(ws: string, issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: (change: BlockerChange) => api.updateIssue(issueId, change),
      onSuccess: () => refreshAfterBlockerWrite(cache, ws, issueId),
    },
    issueId,
  )
}

export interface BlockingChange {
  /** The issue that the current one blocks. */
  dependentId: string
  remove?: boolean
}

export function useUpdateIssueBlocking(ws: string, issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: ({ dependentId, remove = false }: BlockingChange) =>
        api.updateIssue(dependentId, remove ? { remove_blocked_by: [issueId] } : { blocked_by: [issueId] }),
      onSuccess: () => refreshAfterBlockerWrite(cache, ws, issueId),
    },
    issueId,
  )
}
