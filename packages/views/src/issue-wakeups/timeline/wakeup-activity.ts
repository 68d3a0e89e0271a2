import type { ActorNames } from '@quorvel/core/actors/actor-names.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import type { WakeupText } from '../wakeup-text.ts'

type GetActorName = ActorNames['getActorName']

/** A rule as it was when the server recorded the timeline entry. */
export interface WakeupSnapshot extends Partial<
  Pick<
    IssueWakeup,
    | 'id'
    | 'agent_id'
    | 'kind'
    | 'mode'
    | 'event_types'
    | 'filter_agent_id'
    | 'filter_actor_type'
    | 'filter_actor_id'
    | 'interval_seconds'
    | 'cron_expression'
    | 'timezone'
    | 'next_fire_at'
    | 'condition'
  >
> {
  created_by_agent_id?: string | null
  /** The id of the user who has created the rule. */
  created_by?: string | null
}

/** `details` of a timeline entry. Every field may be missing. */
interface WakeupDetails {
  wakeup?: WakeupSnapshot
  /** The key of a built-in rule. */
  rule?: string
  total?: number
  stage?: number | null
  target_type?: string | null
  target_id?: string | null
  outcome?: string
  events?: readonly string[]
  actor_id?: string
  woke?: boolean
  reason?: string
  limit?: number | null
  note?: string
}

/** Doesn't validate the fields: the server writes them itself, and a wrong value only affects the text of one entry. */
export const wakeupDetailsOf = ({ details }: Pick<TimelineEntry, 'details'>): WakeupDetails => recordOf(details)

export const isSystemRule = ({ rule }: WakeupDetails): boolean => rule === 'child_done' || rule === 'blockers_done'

/** Turns the stored copy into a rule for `WakeupText`. Uses current names, and never names a single run. */
export function previewOf(stored: WakeupSnapshot, getActorName: GetActorName): IssueWakeup {
  const { agent_id, filter_agent_id, filter_actor_type, filter_actor_id } = stored
  return {
    id: stored.id ?? '',
    issue_id: '',
    agent_id: agent_id ?? '',
    agent_name: agent_id ? getActorName('agent', agent_id) : '',
    kind: stored.kind ?? 'event',
    mode: stored.mode ?? 'once',
    enabled: false,
    event_types: stored.event_types ?? [],
    filter_task_id: null,
    filter_agent_name: filter_agent_id ? getActorName('agent', filter_agent_id) : null,
    filter_actor_type: filter_actor_type ?? null,
    filter_actor_id: filter_actor_id ?? null,
    filter_actor_name: filter_actor_type && filter_actor_id ? getActorName(filter_actor_type, filter_actor_id) : null,
    interval_seconds: stored.interval_seconds ?? null,
    cron_expression: stored.cron_expression ?? null,
    timezone: stored.timezone ?? 'UTC',
    next_fire_at: stored.next_fire_at ?? null,
    condition: stored.condition ?? null,
  }
}

type Outcome = 'woke' | 'notified' | 'merged' | 'acknowledged'
const outcomes: ReadonlySet<unknown> = new Set<Outcome>(['woke', 'notified', 'merged', 'acknowledged'])

/** Returns a text that tells what a built-in rule has done. */
function systemRuleText(details: WakeupDetails, t: Lookup, getActorName: GetActorName): string {
  const { rule, total: count = 1, stage, target_type, target_id } = details
  const happened =
    rule === 'blockers_done'
      ? t(($) => $.waiting.ended)
      : stage
        ? count === 1
          ? t(($) => $.activity.wakeup_child_done_stage_single, { stage })
          : t(($) => $.activity.wakeup_child_done_stage, { stage, count })
        : count === 1
          ? t(($) => $.activity.wakeup_child_done_all_single)
          : t(($) => $.activity.wakeup_child_done_all, { count })
  const outcome = details.outcome ?? (target_type ? 'woke' : undefined)
  if (!outcomes.has(outcome)) return happened
  const name = target_type && target_id ? getActorName(target_type, target_id) : t(($) => $.activity.wakeup_assignee)
  return happened + t(($) => $.activity[`wakeup_child_done_${outcome}`], { name })
}

/** Text of a wakeup's timeline entry. */
export function formatWakeupActivity(
  entry: TimelineEntry,
  t: Lookup,
  text: WakeupText,
  getActorName: GetActorName,
): string {
  const { action = '', coalesced_count: count = 1 } = entry
  const details = wakeupDetailsOf(entry)
  const preview = details.wakeup && previewOf(details.wakeup, getActorName)
  const condition = preview ? text.trigger(preview) : ''
  const agent = preview?.agent_name ?? ''
  const words = { condition, agent }
  switch (action) {
    case 'wakeup_created':
      return preview && !preview.condition && preview.kind !== 'event'
        ? t(($) => $.activity.wakeup_created_scheduled, words)
        : t(($) => $.activity.wakeup_created, words)
    case 'wakeup_triggered': {
      if (isSystemRule(details)) return systemRuleText(details, t, getActorName)
      const { events, actor_id, outcome } = details
      if (events?.length === 1 && events[0] === 'wakeup.manual' && actor_id)
        return t(($) => $.activity.wakeup_triggered_manual, { name: getActorName('member', actor_id), agent })
      if (outcome === 'merged') return t(($) => $.activity.wakeup_triggered_merged, words)
      if (outcome === 'acknowledged') return t(($) => $.activity.wakeup_triggered_acknowledged, words)
      return t(($) => $.activity.wakeup_triggered, words)
    }
    case 'wakeup_timed_out':
      return details.woke
        ? t(($) => $.activity.wakeup_timed_out_wake, words)
        : t(($) => $.activity.wakeup_timed_out_end, { condition })
    case 'wakeup_paused': {
      const paused_reason = (details.reason ?? 'rate') as NonNullable<IssueWakeup['paused_reason']>
      return text.paused({ paused_reason, max_fires: details.limit ?? null }) ?? ''
    }
    case 'wakeup_checkin': {
      const { note = '' } = details
      return count > 1
        ? t(($) => $.activity.wakeup_checkin_coalesced, { count, note })
        : t(($) => $.activity.wakeup_checkin, { note })
    }
    default:
      return action
  }
}

/** Names the rule behind an entry, or who created it. */
export function wakeupActivityChip(
  entry: TimelineEntry,
  t: Lookup,
  text: WakeupText,
  getActorName: GetActorName,
): string | undefined {
  const details = wakeupDetailsOf(entry)
  if (isSystemRule(details)) return t(($) => $.activity.wakeup_chip_system)
  const { wakeup } = details
  if (!wakeup || entry.action === 'wakeup_created') return undefined
  if (entry.action === 'wakeup_checkin') return text.trigger(previewOf(wakeup, getActorName))
  const name = wakeup.created_by_agent_id
    ? getActorName('agent', wakeup.created_by_agent_id)
    : wakeup.created_by && getActorName('member', wakeup.created_by)
  return name ? t(($) => $.activity.wakeup_chip_created_by, { name }) : undefined
}
