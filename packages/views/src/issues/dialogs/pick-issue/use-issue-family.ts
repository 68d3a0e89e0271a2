import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'

const noIssues: readonly Issue[] = []

/** Returns an issue with the ids of its parent and its sub-issues. */
export function useIssueFamily(issueId: string) {
  const ws = useWorkspaceId()
  const { data: issue } = useQuery({ ...issueDetailOptions(ws, issueId), enabled: ws !== '' && issueId !== '' })
  const { data: children = noIssues } = useQuery(childIssuesOptions(ws, issueId))
  return { issue, parentId: issue?.parent_issue_id ?? null, childIds: children.map(({ id }) => id) }
}
