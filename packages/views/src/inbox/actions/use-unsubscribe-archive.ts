import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { type UnsubscribeArchive, useUnsubscribeArchiveInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { runInboxStep } from './running-steps.ts'
import { toastInboxUndo } from './undo-toast.ts'
import { useInboxReversals } from './use-inbox-reversals.ts'
import { useReturnInboxRow } from './use-leave-inbox-row.ts'

export type UnsubscribeScope = NonNullable<UnsubscribeArchive['scope']>

/** Whether the issue is assigned to the viewer or to one of the viewer's agents. */
export const isOwnIssue = (
  { assignee_type: type, assignee_id: id }: Partial<Pick<Issue, 'assignee_type' | 'assignee_id'>>,
  viewerId: string,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
): boolean =>
  (type === 'member' && id === viewerId) ||
  (type === 'agent' && agents.some((agent) => agent.id === id && agent.owner_id === viewerId))

/** Returns a function that tells whether a row can offer to unsubscribe from its issue. It can't for the user's own issues. */
export function useInboxUnsubscribable(ws: string): (item: InboxItem) => boolean {
  const { data: agents } = useQuery(agentListOptions(ws))
  return useCallback(
    (item) => {
      const { issue_assignee_type: assignee_type, issue_assignee_id: assignee_id, recipient_id } = item
      // Older servers don't send the assignee, so it is unknown whether this is the user's own issue.
      if (!agents || !item.issue_id || item.recipient_type !== 'member' || assignee_type === undefined) return false
      return !isOwnIssue({ assignee_type, assignee_id }, recipient_id ?? '', agents)
    },
    [agents],
  )
}

/**
 * Returns a function that unsubscribes from an issue and archives its notification. With the scope "subtree", it also unsubscribes from all
 * sub-issues.
 */
export function useUnsubscribeArchive() {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
  const returnRow = useReturnInboxRow()
  const { restoreUnsubscribed } = useInboxReversals()
  const { mutateAsync: request } = useUnsubscribeArchiveInbox()
  return useCallback(
    async (target: { id: string; issueId: string }, scope: UnsubscribeScope = 'issue'): Promise<void> => {
      const description = t(($) => $.toasts.unsubscribed_hint)
      const undo = () => {
        returnRow(target.issueId)
        void restoreUnsubscribed(target)
      }
      try {
        const running = request({ ...target, scope }).then(() => true)
        if (scope === 'issue') {
          if (await runInboxStep(target.issueId, running, undo))
            toastInboxUndo(
              t(($) => $.toasts.unsubscribed_archived),
              { label: t(($) => $.toasts.undo), description, step: target.issueId, undo },
            )
          return
        }
        // This can't be undone, because the previous subscriptions to the sub-issues are unknown.
        await running
        toast.success(
          t(($) => $.toasts.unsubscribed_archived_subtree),
          { description },
        )
      } catch (error) {
        returnRow(target.issueId)
        showFailure(
          error,
          t(($) => $.errors.unsubscribe_archive_failed),
        )
      }
    },
    [request, returnRow, restoreUnsubscribed, t, showFailure],
  )
}
