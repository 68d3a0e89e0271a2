import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { findIssueLocation, type BucketedIssueList } from '@quorvel/core/issues/cache/buckets.ts'
import { issueListOptions } from '@quorvel/core/issues/queries/issue-lists.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'

/** Returns an issue from the issue list in the cache. If the list doesn't contain it, the issue is loaded separately. */
export function useChipIssue(issueId: string): Issue | undefined {
  const ws = useWorkspaceId()
  const { data: listed, isPending } = useQuery({
    ...issueListOptions(ws),
    // Selects only this issue, so that changes of others don't rerender the chip.
    select: useCallback((list: BucketedIssueList) => findIssueLocation(list, issueId)?.issue ?? null, [issueId]),
  })
  const read = useQuery({
    ...issueDetailOptions(ws, issueId),
    enabled: ws !== '' && !isPending && !listed,
    refetchOnWindowFocus: ({ state }) => !hasStatus(state.error, 404),
  })
  return listed ?? visibleRecord(read)
}
