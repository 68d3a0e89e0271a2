import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueries, type UseQueryResult } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useLastMatching } from '../../popups/held-rows.ts'

export interface HeldIssues {
  /** With their current values. */
  issues: readonly Issue[]
  /**
   * The same issues with the values by which to group them. For an issue that no longer matches the filter, these are its last
   * matching values, so that it stays in its group.
   */
  asGrouped: readonly Issue[]
}

/** Returns the issues of a view. While its rows are held, those that no longer match the filter stay among them. */
export function useHeldIssues(matching: readonly Issue[]): HeldIssues {
  const ws = useWorkspaceId()
  const { rows: asGrouped, unmatched } = useLastMatching(matching)
  // The view's query no longer contains these issues, so their current values are loaded separately.
  const current = useQueries({ queries: unmatched.map(({ id }) => issueDetailOptions(ws, id)), combine: dataOf })
  const issues = useMemo(
    () =>
      current.length === 0 ? asGrouped : asGrouped.map((issue) => current.find(({ id }) => id === issue.id) ?? issue),
    [asGrouped, current],
  )
  return { issues, asGrouped }
}

const dataOf = (results: UseQueryResult<Issue>[]) => results.flatMap(({ data }) => data ?? [])
