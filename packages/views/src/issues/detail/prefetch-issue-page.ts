import { issueTasksOptions, issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import type { QueryClient } from '@tanstack/react-query'

/**
 * Loads what an issue's page shows first. `identifier` is given if the issue is cached under its identifier, and avoids a second request.
 * Rejects on failure.
 */
export async function prefetchIssuePage(
  cache: QueryClient,
  workspaceId: string,
  issueId: string,
  identifier: string | undefined,
  { runs }: { runs: boolean },
): Promise<void> {
  const { queryKey } = issueDetailOptions(workspaceId, identifier ?? issueId)
  const initialData = identifier === undefined ? undefined : cache.getQueryData(queryKey)
  await Promise.all([
    cache.ensureQueryData({ ...issueDetailOptions(workspaceId, issueId), ...(initialData && { initialData }) }),
    cache.ensureQueryData(issueTimelineOptions(issueId)),
    runs && cache.ensureQueryData(issueTasksOptions(issueId)),
  ])
}
