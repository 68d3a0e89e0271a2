import { noteInboxBarAction, noteInboxQuickAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { IssueBarActions, type IssueBarActionsProps } from './issue-bar-actions.tsx'

type InboxIssueActionsProps = Pick<IssueBarActionsProps, 'issue' | 'onUpdate' | 'onMarkDuplicate' | 'isDuplicate'>

/**
 * The issue's actions in the inbox's bar. Each of them can cause the server to archive the notification. They are recorded, so that the bar
 * can then tell the reason.
 */
export function InboxIssueActions({ onUpdate, ...props }: InboxIssueActionsProps) {
  const { id } = props.issue
  return (
    <IssueBarActions
      {...props}
      container="inbox-bar"
      side="top"
      onUpdate={(patch) => {
        if ('status' in patch) noteInboxBarAction(id, { type: 'status', status: patch.status })
        else {
          const { assignee_type: type, assignee_id: assigneeId } = patch
          const assignee = type && assigneeId ? { type: type as ActorType, id: assigneeId } : null
          noteInboxBarAction(id, { type: 'assignee', assignee })
        }
        onUpdate(patch)
      }}
      onQuickActionRun={({ name }, ran) => void noteInboxQuickAction(id, name, ran)}
    />
  )
}
