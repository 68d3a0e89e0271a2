import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { priorityLabel, statusLabel } from '../../value-labels.ts'

export interface ActivityWords {
  /** Looks up texts of the namespace "issues". */
  t: Lookup
  locale: string
  resolveActorName?: (type: string, id: string) => string
  resolveStatusLabel?: (status: string) => string
  /** The member on whose behalf an agent created the issue. */
  requesterName?: string | undefined
}

const textOf = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')

const leaderOutcomes: Record<string, string> = {
  action: 'squad_leader_action',
  no_action: 'squad_leader_no_action',
  failed: 'squad_leader_failed',
}
const environmentActions: Record<string, string> = { stop: 'environment_stopped', restart: 'environment_restarted' }
const handoffs: Record<string, string> = { human: 'squad_handoff_human', leader: 'squad_handoff_leader' }

/** The sentence of an activity, to follow the actor's name. */
export function formatActivity(entry: TimelineEntry, words: ActivityWords): string {
  const { t, locale, resolveActorName, resolveStatusLabel, requesterName } = words
  const { action = '', actor_type, actor_id, details = {}, coalesced_count: count = 1 } = entry
  const at = (name: string) => textOf(details[name])
  const orUnknown = (name: string) => at(name) || '?'
  const statusOf = (name: string) => statusLabel(orUnknown(name), t, resolveStatusLabel)
  const priorityOf = (name: string) => priorityLabel(orUnknown(name), t)
  const dateOf = (name: string) => formatDateOnly(at(name), { month: 'short', day: 'numeric' }, locale) || at(name)
  const actorOf = () => (at('to_type') && at('to_id') && resolveActorName?.(at('to_type'), at('to_id'))) || undefined
  const original = { identifier: orUnknown('original_identifier') }
  const duplicate = { identifier: orUnknown('duplicate_identifier') }

  switch (action) {
    case 'created':
      return requesterName && actor_type === 'agent'
        ? t(($) => $.activity.created_on_behalf_of, { name: requesterName })
        : t(($) => $.activity.created)
    case 'status_changed':
      return details['source'] === 'pr_automation'
        ? t(($) => $.activity.status_changed_pr, {
            from: statusOf('from'),
            to: statusOf('to'),
            prs: at('pull_requests'),
          }).trimEnd()
        : t(($) => $.activity.status_changed, { from: statusOf('from'), to: statusOf('to') })
    case 'pr_auto_complete_changed':
      return details['disabled'] === true
        ? t(($) => $.activity.pr_auto_complete_disabled)
        : t(($) => $.activity.pr_auto_complete_enabled)
    case 'priority_changed':
      return t(($) => $.activity.priority_changed, { from: priorityOf('from'), to: priorityOf('to') })
    case 'assignee_changed': {
      if (at('to_id') && at('to_type') === actor_type && at('to_id') === actor_id)
        return t(($) => $.activity.self_assigned)
      const name = actorOf()
      if (name) return t(($) => $.activity.assigned_to, { name })
      return at('from_id') && !at('to_id')
        ? t(($) => $.activity.removed_assignee)
        : t(($) => $.activity.changed_assignee)
    }
    case 'start_date_changed':
      return at('to')
        ? t(($) => $.activity.start_date_set, { date: dateOf('to') })
        : t(($) => $.activity.start_date_removed)
    case 'due_date_changed':
      return at('to')
        ? t(($) => $.activity.due_date_set, { date: dateOf('to') })
        : t(($) => $.activity.due_date_removed)
    case 'title_changed':
      return t(($) => $.activity.title_renamed, { from: orUnknown('from'), to: orUnknown('to') })
    case 'description_updated':
      return t(($) => $.activity.description_updated)
    case 'duplicate_marked':
      return t(($) => $.activity.duplicate_marked, original)
    case 'duplicate_unmarked':
      if (at('reason') === 'original_deleted') return t(($) => $.activity.duplicate_unmarked_original_deleted, original)
      return at('to')
        ? t(($) => $.activity.duplicate_unmarked_to, { identifier: original.identifier, status: statusOf('to') })
        : t(($) => $.activity.duplicate_unmarked, original)
    case 'duplicate_added':
      return t(($) => $.activity.duplicate_added, duplicate)
    case 'duplicate_removed':
      return t(($) => $.activity.duplicate_removed, duplicate)
    case 'task_completed':
      return count === 1 ? t(($) => $.activity.task_completed_single) : t(($) => $.activity.task_completed, { count })
    case 'task_failed':
      return count === 1 ? t(($) => $.activity.task_failed_single) : t(($) => $.activity.task_failed, { count })
    case 'squad_leader_evaluated': {
      const outcome = leaderOutcomes[at('outcome')]
      const reason = at('reason').trim()
      if (!outcome) return t(($) => $.activity.squad_leader_evaluated)
      return reason ? t(($) => $.activity[`${outcome}_reason`], { reason }) : t(($) => $.activity[outcome])
    }
    case 'squad_handoff':
      return t(($) => $.activity[handoffs[at('kind')] ?? 'squad_handoff_to'], { name: actorOf() ?? '?' })
    case 'environment_controlled':
      return t(($) => $.activity[environmentActions[at('action')] ?? 'environment_started'], {
        name: at('label') || orUnknown('name'),
      })
    default:
      return action
  }
}

/** The badge of a squad's handoff: its round, or why it went back to the leader. */
export function squadHandoffNote({ details = {} }: TimelineEntry, t: Lookup): string | undefined {
  if (details['kind'] === 'leader') {
    switch (details['reason']) {
      case 'round_limit':
        return t(($) => $.activity.squad_handoff_reason_round_limit, { limit: 3 })
      case 'daily_limit':
        return t(($) => $.activity.squad_handoff_reason_daily_limit)
      case 'run_failed':
        return t(($) => $.activity.squad_handoff_reason_run_failed)
      default:
        return undefined
    }
  }
  const round = Number(details['round'])
  return round >= 2 ? t(($) => $.activity.squad_handoff_round, { round }) : undefined
}

/** The round of the agent that a squad is working with. Undefined if a later handoff went to a person or back to the leader. */
export function latestSquadHandoffRound(
  entries: readonly TimelineEntry[],
): { agentId: string; round: number } | undefined {
  let last: TimelineEntry | undefined
  for (const entry of entries)
    if (entry.action === 'squad_handoff' && (!last || entry.created_at >= last.created_at)) last = entry
  const { kind, to_type, to_id, round: given } = last?.details ?? {}
  const round = Number(given)
  return kind === 'member' && to_type === 'agent' && typeof to_id === 'string' && to_id && round >= 2
    ? { agentId: to_id, round }
    : undefined
}

/** The issue that an entry about duplicates refers to, unless it was deleted. */
export function duplicateActivityLink({
  action,
  details = {},
}: TimelineEntry): { id: string; identifier: string } | undefined {
  const isOriginal = action === 'duplicate_marked' || action === 'duplicate_unmarked'
  const isDuplicate = action === 'duplicate_added' || action === 'duplicate_removed'
  if ((!isOriginal && !isDuplicate) || details['reason'] === 'original_deleted') return undefined
  const kind = isOriginal ? 'original' : 'duplicate'
  const [id, identifier] = [textOf(details[`${kind}_id`]), textOf(details[`${kind}_identifier`])]
  return id && identifier ? { id, identifier } : undefined
}
