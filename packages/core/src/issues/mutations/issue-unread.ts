import { useMutation, useQueryClient } from '@tanstack/react-query'
import { ApiError } from '../../api/api-error.ts'
import { api } from '../../api/client.ts'
import { getCurrentSlug } from '../../platform/workspace-identity.ts'
import type { IssueUnreadMark } from '../../types/inbox.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { issueUnreadKeys } from '../side-keys.ts'

const isTemporary = (error: unknown) => !(error instanceof ApiError) || error.status >= 500

/** Sets or clears the user's unread mark of an issue. */
export function useSetIssueUnread(ws: string, unread: boolean) {
  const cache = useQueryClient()
  const slug = getCurrentSlug()
  return useMutation({
    // With a key for each workspace, a retry uses the functions of that workspace. Otherwise it would use those of the
    // latest render, which may show another one.
    mutationKey: ['issue-unread', ws],
    mutationFn: (issueId: string) => (unread ? api.markIssueUnread(issueId, slug) : api.markIssueRead(issueId, slug)),
    retry: (failures, error) => failures < 2 && isTemporary(error),
    retryDelay: (failures) => Math.min(1000 * 2 ** failures, 8000),
    onMutate: (issueId) =>
      beginEntryWrite<IssueUnreadMark[]>(cache, issueUnreadKeys.all(ws), (marks) => {
        if (!unread) return marks?.filter((mark) => mark.issue_id !== issueId)
        return !marks || marks.some((mark) => mark.issue_id === issueId) ? marks : [manualMark(issueId), ...marks]
      }),
    onError: (_error, _issueId, write) => write?.undo(),
    onSettled: (_answer, _error, _issueId, write) => write?.end(),
  })
}

const manualMark = (issueId: string): IssueUnreadMark => ({
  issue_id: issueId,
  outcome: 'manual',
  agent_id: null,
  task_id: null,
  comment_id: null,
  created_at: new Date().toISOString(),
})

/** Marks an issue as read. Call it when the user views the issue. */
export const useMarkIssueRead = (ws: string) => useSetIssueUnread(ws, false)
