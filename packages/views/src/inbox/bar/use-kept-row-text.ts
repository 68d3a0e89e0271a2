import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { InboxBarAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import type { KeptInboxRow } from '@quorvel/core/inbox/kept/keep-open-row.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useSnoozeTime } from '../rows/notification-texts.ts'

/** The agents that are working on a row's issue. */
interface RowAgents {
  agentIds: readonly string[]
  running: boolean
}

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/**
 * Returns texts that explain why a row has left the inbox or no longer matches its filters. Such a row only stays visible while it is open.
 */
export function useKeptInboxRowText(ws: string) {
  const { t } = useT('inbox')
  const { t: ofIssues } = useT('issues')
  const snoozeTime = useSnoozeTime()
  const { getActorName } = useActorName()
  const { categoryOf } = useIssueStatuses(ws)
  const statusLabel = useStatusLabel(ws)

  const finished = ({ issue_status: status }: InboxItem): string | undefined =>
    status && ['done', 'closed'].includes(categoryOf(status)) ? statusLabel(status) : undefined

  const agentLabel = (agents?: RowAgents | null): string | undefined => {
    const [first, ...others] = agents?.agentIds ?? []
    if (!agents || first === undefined) return undefined
    const { running } = agents
    if (others.length > 0) {
      const count = others.length + 1
      return running
        ? ofIssues(($) => $.agent_activity.hover_header, { count })
        : ofIssues(($) => $.agent_activity.hover_header_queued, { count })
    }
    const name = getActorName('agent', first)
    return running
      ? ofIssues(($) => $.agent_live.is_working, { name })
      : ofIssues(($) => $.agent_live.is_queued, { name })
  }

  const backAt = ({ snoozed_until: until }: InboxItem): string =>
    until ? t(($) => $.snooze.back_at, { time: snoozeTime(until) }) : t(($) => $.kept.archived)

  const causeText = (action: InboxBarAction): string => {
    if (action.type === 'status') return t(($) => $.kept.changed_status, { status: statusLabel(action.status) })
    if (action.type === 'quick_action') return t(($) => $.kept.ran_quick_action, { name: action.name })
    const { assignee } = action
    return assignee
      ? t(($) => $.kept.reassigned, { name: getActorName(assignee.type, assignee.id) })
      : t(($) => $.kept.unassigned)
  }

  return {
    isFinished: (item: InboxItem): boolean => finished(item) !== undefined,
    agentLabel,

    /** The text of the row in the list. */
    line({ reason, item }: KeptInboxRow, agents?: RowAgents | null): string {
      if (reason === 'filtered') return t(($) => $.kept.filtered)
      const why =
        reason === 'snoozed' ? backAt(item) : (finished(item) ?? agentLabel(agents) ?? t(($) => $.kept.archived))
      return joined(
        why,
        t(($) => $.kept.leaves),
      )
    },

    /** The texts of the bar: a short label, a tooltip with the reason, and the label of the undo button. */
    status({ reason, item }: KeptInboxRow, cause: InboxBarAction | null, agentTriggered = false) {
      if (reason === 'snoozed') return { label: backAt(item), undo: t(($) => $.toasts.undo) }
      const why =
        (cause && reason === 'archived' ? causeText(cause) : undefined) ??
        finished(item) ??
        (agentTriggered ? t(($) => $.kept.agent_triggered) : undefined)
      return {
        label: t(($) => $.kept.archived),
        hint: joined(
          why,
          t(($) => $.kept.returns_on_activity),
        ),
        undo: t(($) => $.kept.undo_archive),
      }
    },
  }
}
