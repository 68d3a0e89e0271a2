/*
 * Combines two reads, the issue and its children, into the ids next to it in the hierarchy.
 */
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'

const noIssues: readonly Issue[] = []

/** Returns an issue with the ids of its parent and its sub-issues. */
export function useIssueFamily(issueId: string) {
  const ws = useWorkspaceId()
  const issue = useIssue(ws, issueId)
  const { data: children = noIssues } = useQuery(childIssuesOptions(ws, issueId))
  // `parentId` is null both before the issue is available and when it has no parent, so check
  // `issue` to tell these apart.
  return { issue, parentId: issue?.parent_issue_id ?? null, childIds: children.map(({ id }) => id) }
}
