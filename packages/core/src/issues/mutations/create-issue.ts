import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { mutationOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueCreateInput } from '../../api/endpoints/issue-create.ts'
import { inRefreshBatch } from '../../cache/entries.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { Issue } from '../../types/issue.ts'
import { refreshIssueCollections } from '../cache/list-refreshes.ts'
import { useRecentIssuesStore } from '../recent-issues.ts'
import { onIssueCreated } from '../realtime/appliers.ts'

export const issueCreateOptions = <Input>(cache: QueryClient, ws: string, create: (input: Input) => Promise<Issue>) =>
  mutationOptions({
    mutationFn: create,
    onSuccess(issue) {
      inRefreshBatch(cache, () => onIssueCreated(cache, ws, issue), { atOnce: true })
      useRecentIssuesStore.getState().recordVisit(ws, issue.id)
    },
    // The server may have created the issue before the connection was lost.
    onError: () => refreshIssueCollections(cache, ws),
  })

/** Shared by all mutations that create an issue. `create` must resolve to the new issue. */
export const useIssueCreateMutation = <Input>(create: (input: Input) => Promise<Issue>) =>
  useWorkspaceMutation(issueCreateOptions(useQueryClient(), useWorkspaceId(), create))

export const useCreateIssue = () => useIssueCreateMutation((issue: IssueCreateInput) => api.createIssue(issue))

interface SourceSubIssue {
  anchorCommentId: string
  data: { mode: 'manual'; capture_token: string; issue: Omit<IssueCreateInput, 'parent_issue_id'> }
}

/** Creates a sub-issue from a comment and links it to the comment. */
export const useCreateCommentSubIssue = () =>
  useIssueCreateMutation(({ anchorCommentId, data }: SourceSubIssue) =>
    api.createCommentSubIssue(anchorCommentId, data),
  )
