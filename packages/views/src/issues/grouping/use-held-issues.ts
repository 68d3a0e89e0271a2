import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { inShownOrder } from '@quorvel/core/issues/surface/branches/shown-order.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueries, type UseQueryResult } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { useAreRowsHeld } from '../../popups/held-rows.ts'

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
  const areRowsHeld = useAreRowsHeld()
  const [hold] = useState(createIssueHolder)
  const { asGrouped, unmatched } = useMemo(() => hold(matching, areRowsHeld), [hold, matching, areRowsHeld])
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

const noIssues: readonly Issue[] = []

function createIssueHolder() {
  let last = noIssues
  return (matching: readonly Issue[], areRowsHeld: boolean) => {
    const byId = new Map(areRowsHeld ? matching.map((issue) => [issue.id, issue]) : [])
    const unmatched = areRowsHeld ? last.filter(({ id }) => !byId.has(id)) : noIssues
    if (unmatched.length === 0) last = matching
    else {
      // Inserts the issues that no longer match into `matching`, each after the issue that preceded it.
      const before = last.map((issue) => byId.get(issue.id) ?? issue)
      last = inShownOrder(matching, [...new Set([...before, ...matching])])
    }
    return { asGrouped: last, unmatched }
  }
}
