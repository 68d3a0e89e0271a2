import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import type { QueryClient } from '@tanstack/react-query'

/** Reads what an issue's page shows first. The caller deals with a failure. */
// placeholder: an issue's comments and runs
export async function prefetchIssuePage(
  cache: QueryClient,
  workspaceId: string,
  issueId: string,
  _identifier: string | undefined,
  _also: { runs: boolean },
): Promise<void> {
  await cache.ensureQueryData(issueDetailOptions(workspaceId, issueId))
}
