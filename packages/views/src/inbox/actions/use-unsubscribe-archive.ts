import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import {
  undoUnsubscribeArchiveInbox,
  type UnsubscribeArchive,
  useUnsubscribeArchiveInbox,
} from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { runInboxStep } from './running-steps.ts'
import { toastInboxUndo } from './undo-toast.ts'
import { useReturnInboxRow } from './use-leave-inbox-row.ts'
import { useToastFailure } from './use-toast-failure.ts'

export type UnsubscribeScope = NonNullable<UnsubscribeArchive['scope']>

/** Whether an issue is the viewer's, or in the hands of an agent of theirs. */
export const isOwnIssue = (
  { assignee_type: type, assignee_id: id }: Partial<Pick<Issue, 'assignee_type' | 'assignee_id'>>,
  viewerId: string,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
): boolean =>
  (type === 'member' && id === viewerId) ||
  (type === 'agent' && agents.some((agent) => agent.id === id && agent.owner_id === viewerId))

/** Whether a row offers to unsubscribe from its issue: only for issues that the reader merely follows. */
export function useInboxUnsubscribable(ws: string): (item: InboxItem) => boolean {
  const { data: agents } = useQuery(agentListOptions(ws))
  return useCallback(
    (item) => {
      const { issue_assignee_type: assignee_type, issue_assignee_id: assignee_id, recipient_id } = item
      // Older servers don't tell the assignee, so that the reader's own issues can't be recognised.
      if (!agents || !item.issue_id || item.recipient_type !== 'member' || assignee_type === undefined) return false
      return !isOwnIssue({ assignee_type, assignee_id }, recipient_id ?? '', agents)
    },
    [agents],
  )
}

/** Unsubscribes from an issue, or from all below it too, and archives its notification. */
export function useUnsubscribeArchive() {
  const { t } = useT('inbox')
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const toastFailure = useToastFailure()
  const returnRow = useReturnInboxRow()
  const { mutateAsync: request } = useUnsubscribeArchiveInbox()
  return useCallback(
    async (target: { id: string; issueId: string }, scope: UnsubscribeScope = 'issue'): Promise<void> => {
      const description = t(($) => $.toasts.unsubscribed_hint)
      const undo = () => {
        returnRow(target.issueId)
        undoUnsubscribeArchiveInbox(cache, ws, target).catch((error: unknown) =>
          toastFailure(
            error,
            t(($) => $.errors.undo_unsubscribe_failed),
          ),
        )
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
        // The issues below have lost their subscriptions too, which an undo of this one would not bring back.
        await running
        toast.success(
          t(($) => $.toasts.unsubscribed_archived_subtree),
          { description },
        )
      } catch (error) {
        returnRow(target.issueId)
        toastFailure(
          error,
          t(($) => $.errors.unsubscribe_archive_failed),
        )
      }
    },
    [cache, ws, request, returnRow, t, toastFailure],
  )
}
