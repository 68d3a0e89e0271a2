import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { mutationOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueCreateInput } from '../../api/endpoints/issue-create.ts'
import { createOnce, type SentRecord } from '../../api/lost-answers.ts'
import { useAuthStore } from '../../auth/auth-store.ts'
import { inRefreshBatch } from '../../cache/entries.ts'
import { omit } from '../../lib/omit.ts'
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

/** Describes how to find the new issue on the server if the response was lost. */
export function sentIssue(issue: IssueCreateInput): SentRecord<Issue> {
  const here = api.here()
  const userId = useAuthStore.getState().user?.id ?? ''
  return {
    key: `issue ${JSON.stringify(issue)}`,
    async findSame() {
      const latest = { creator_id: userId, sort_by: 'created_at', sort_direction: 'desc', limit: 20 } as const
      const { issues } = await here.listIssues(latest)
      return issues.filter(
        ({ title, parent_issue_id: parent }) =>
          title === issue.title && (parent ?? '') === (issue.parent_issue_id ?? ''),
      )
    },
  }
}

/** The comment from which a sub-issue is created. The server links them. */
export interface SourceComment {
  anchorCommentId: string
  capture_token: string
}

function createIssue({ source, ...issue }: IssueCreateInput & { source?: SourceComment }): Promise<Issue> {
  const here = api.here()
  return createOnce({
    ...sentIssue(issue),
    send() {
      if (!source) return here.createIssue(issue)
      const { anchorCommentId, capture_token } = source
      const subIssue = omit(issue, ['parent_issue_id'])
      return here.createCommentSubIssue(anchorCommentId, { mode: 'manual', capture_token, issue: subIssue })
    },
  })
}

export const useCreateIssue = () => useIssueCreateMutation(createIssue)
