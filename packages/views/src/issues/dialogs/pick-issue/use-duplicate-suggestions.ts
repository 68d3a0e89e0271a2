import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { selectRecentIssues, useRecentIssuesStore } from '@quorvel/core/issues/recent-issues.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { searchIssues } from '@quorvel/core/search/search-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueries, useQuery } from '@tanstack/react-query'
import type { IssueSuggestions } from './issue-picker-modal.tsx'

const SUGGESTION_LIMIT = 5

/**
 * Returns issues of which this one could be a duplicate: those with a similar title, and the most recently opened ones.
 */
export function useDuplicateSuggestions(issue: Issue | undefined, issueId: string): IssueSuggestions[] {
  const { t } = useT('modals')
  const ws = useWorkspaceId()
  const q = issue?.title.trim() ?? ''
  const { data: similar = [], isLoading } = useQuery({
    queryKey: [...issueKeys.all(ws), 'duplicate-candidates', issueId, q],
    queryFn: async ({ signal }) => {
      const { issues } = await searchIssues({ q, limit: SUGGESTION_LIMIT, include_closed: true, signal })
      return issues
    },
    enabled: ws !== '' && q !== '',
    staleTime: 60_000,
  })
  const visits = useRecentIssuesStore(selectRecentIssues(ws))
  const recentIds = visits
    .map(({ id }) => id)
    .filter((id) => id !== issueId)
    .slice(0, SUGGESTION_LIMIT)
  const recent = useQueries({ queries: recentIds.map((id) => issueDetailOptions(ws, id)) }).flatMap(
    (read) => visibleRecord(read) ?? [],
  )
  // Waits for the similar issues, which are listed first. Otherwise the recent issues would move down when the similar
  // ones appear, and Enter could pick the wrong issue.
  if (isLoading) return []
  return [
    { key: 'similar', heading: t(($) => $.issue_picker.suggested_similar), issues: similar },
    {
      key: 'recent',
      heading: t(($) => $.issue_picker.suggested_recent),
      issues: recent.filter(({ id }) => !similar.some((found) => found.id === id)),
    },
  ]
}
