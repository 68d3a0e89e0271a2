import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { isEmoji } from '@quorvel/core/lib/is-emoji.ts'
import { toPlainLine } from '@quorvel/core/lib/plain-text.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import type { AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { PriorityIcon } from '../../issues/glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { priorityLabel } from '../../issues/value-labels.ts'
import { useTypeLabels } from './notification-texts.ts'

const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''

const glyphClass = 'mr-0.5 inline size-3 align-[-0.125em]'

function StatusValue({ ws, status }: { ws: string; status: string }) {
  const labelOf = useStatusLabel(ws)
  return (
    <>
      <WorkspaceStatusIcon wsId={ws} status={status} className={glyphClass} /> {labelOf(status)}
    </>
  )
}

/** Describes in one line what a notification is about. */
export function InboxDetailLabel({ item }: { item: InboxItem }): ReactNode {
  const { t } = useT('inbox')
  const { t: ofIssues } = useT('issues')
  const locale = useLocale()
  const { getActorName } = useActorName()
  const { type, body } = item
  const details = item.details ?? {}
  const detail = (key: string) => textOf(details[key])
  const label = useTypeLabels()[type] ?? type
  const to = detail('to')
  const date = to && formatDateOnly(to, { month: 'short', day: 'numeric' }, locale)
  switch (type) {
    case 'issue_assigned':
    case 'assignee_changed': {
      const id = detail('new_assignee_id')
      const name = id && getActorName(detail('new_assignee_type') || 'member', id)
      return name ? t(($) => $.labels.assigned_to, { name }) : label
    }
    case 'unassigned':
      return t(($) => $.labels.removed_assignee)
    case 'status_changed':
      if (!to) return label
      return (
        <>
          {t(($) => $.labels.set_status_to)} <StatusValue ws={item.workspace_id} status={to} />
        </>
      )
    case 'priority_changed':
      if (!to) return label
      return (
        <>
          {t(($) => $.labels.set_priority_to)} <PriorityIcon priority={to} className={glyphClass} />{' '}
          {priorityLabel(to, ofIssues)}
        </>
      )
    case 'start_date_changed':
      return date ? t(($) => $.labels.set_start_date_to, { date }) : t(($) => $.labels.removed_start_date)
    case 'due_date_changed':
      return date ? t(($) => $.labels.set_due_date_to, { date }) : t(($) => $.labels.removed_due_date)
    case 'new_comment':
      return (body && toPlainLine(body)) || label
    case 'reaction_added': {
      const emoji = detail('emoji')
      return isEmoji(emoji) ? t(($) => $.labels.reacted_to_comment, { emoji }) : label
    }
    case 'quick_create_done': {
      const identifier = detail('identifier')
      return identifier ? t(($) => $.labels.created_with_agent, { identifier }) : label
    }
    case 'quick_create_failed': {
      const outcome = getQuickCreateOutcomeDetail(item)
      return outcome ? t(($) => $.labels.failed_with_detail, { detail: outcome }) : label
    }
    case 'quick_create_unconfirmed':
      return getQuickCreateOutcomeDetail(item) || label
    case 'children_done': {
      const stage = detail('stage')
      return stage ? t(($) => $.labels.children_done_stage, { stage }) : label
    }
    default:
      return label
  }
}

/** Returns why an agent didn't create an issue. Without a body, the reason is the title, unless that only repeats the prompt. */
const getQuickCreateOutcomeDetail = ({ body, title, details }: InboxItem): string => {
  const prompt = details?.['original_prompt']
  return (body || (title !== prompt && title) || '').replaceAll(/\s+/g, ' ').trim()
}

interface InboxActorLineProps {
  item: InboxItem
  /** Shown after the actor's name instead of the notification's description. */
  detail?: ReactNode
}

/** The actor's name and what they did. The name is left out if the notification comes from the system. */
export function InboxActorLine({ item, detail }: InboxActorLineProps) {
  const { getActorName } = useActorName()
  const { actor_type: type, actor_id: id } = item
  const said = detail ?? <InboxDetailLabel item={item} />
  if (!type || type === 'system' || !id) return said
  return (
    <>
      <span className="font-medium">{getActorName(type, id)}</span> {said}
    </>
  )
}

/** Returns who caused the notification, or else its recipient. */
export const actorOf = ({ actor_type, actor_id, recipient_type, recipient_id }: InboxItem) => ({
  actorType: actor_type ?? recipient_type ?? ('system' as const),
  actorId: actor_id ?? recipient_id ?? '',
})

export const InboxActorAvatar = ({ item, size }: { item: InboxItem; size: AvatarSize }) => (
  <ActorAvatar {...actorOf(item)} size={size} profileLink={false} />
)
