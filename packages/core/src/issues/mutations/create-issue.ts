import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { mutationOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { createOnce } from '../../api/create-once.ts'
import type { IssueCreateInput } from '../../api/endpoints/issue-create.ts'
import { useAuthStore } from '../../auth/auth-store.ts'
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

/**
 * How far the clocks of this machine and the server may differ when a retry searches for an issue by its creation time.
 */
export const CLOCK_DIFFERENCE_MS = 60_000

/**
 * The ids of all issues whose creation the server has confirmed to this window. When a request got no response and is
 * tried again, the client searches for an issue with the same title. It must not take one of these for the result of
 * the lost request.
 */
const createdIds = new Set<string>()

/**
 * Creates an issue. If an earlier attempt got no response, this first searches for the issue that it may have created.
 * A duplicate would also give the work to the assigned agent a second time.
 */
async function createIssueOnce(
  ws: string,
  issue: IssueCreateInput,
  create: () => Promise<Issue>,
  anchorCommentId?: string,
): Promise<Issue> {
  const begun = Date.now() - CLOCK_DIFFERENCE_MS
  const creator = useAuthStore.getState().user?.id
  const created = await createOnce(['issue', ws, issue, anchorCommentId], create, async () => {
    const newest = { sort_by: 'created_at', sort_direction: 'desc', limit: 20 } as const
    const { issues } = await api.listIssues({ workspace_id: ws, ...(creator && { creator_id: creator }), ...newest })
    return issues.find(
      ({ id, title, created_at }) => !createdIds.has(id) && title === issue.title && Date.parse(created_at) > begun,
    )
  })
  createdIds.add(created.id)
  return created
}

export function useCreateIssue() {
  const ws = useWorkspaceId()
  return useIssueCreateMutation((issue: IssueCreateInput) => createIssueOnce(ws, issue, () => api.createIssue(issue)))
}

interface SourceSubIssue {
  anchorCommentId: string
  data: { mode: 'manual'; capture_token: string; issue: Omit<IssueCreateInput, 'parent_issue_id'> }
}

/** Creates a sub-issue from a comment and links it to the comment. */
export function useCreateCommentSubIssue() {
  const ws = useWorkspaceId()
  return useIssueCreateMutation(({ anchorCommentId, data }: SourceSubIssue) =>
    createIssueOnce(ws, data.issue, () => api.createCommentSubIssue(anchorCommentId, data), anchorCommentId),
  )
}
