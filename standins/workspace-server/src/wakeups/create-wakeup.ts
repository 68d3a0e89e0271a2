/*
 * Checks a request for a wakeup rule on an issue and stores the rule. createWakeup refuses in turn
 * a finished issue, bad fields, an unusable agent, too many active rules and a rule without a
 * trigger, and then firstFire works out the first time. Nothing is written until these checks have
 * passed. The insertion and the activity entry share one commit.
 */
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import type { Call } from '../engine/call.ts'
import { type Field, list, number, oneOf, optional, readFields, record, text, time } from '../engine/fields.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { findIssue } from '../issues/issue.ts'
import { leaveActivity } from '../issues/notices.ts'
import { isFinished } from '../issues/show.ts'
import { mayStart } from '../runs/runs.ts'
import { readSchedule, UnreadableSchedule } from '../schedules/cron.ts'
import { isMet } from './events.ts'
import { dueAt, nextFire, showWakeup, snapshotOf, type StoredWakeup, wakeupNews, wakeups } from './wakeups.ts'

export const longestInstruction = 12_000
/** The maximum number of active rules on an issue. */
const MOST_ACTIVE = 20
/**
 * Trims first and then counts UTF-8 bytes, not characters, so 4,000 characters of three bytes each
 * just fit. Anything but a string counts as empty and is refused.
 */
export const instruction: Field = {
  read(value) {
    const kept = typeof value === 'string' ? value.trim() : ''
    const size = Buffer.byteLength(kept)
    return size > 0 && size <= longestInstruction ? { value: kept } : { must: 'have 1 to 12,000 bytes' }
  },
}

/**
 * Most fields are optional here because their need depends on kind; firstFire and createWakeup
 * check those combinations.
 */
const fields = {
  agent_id: text(1),
  instruction,
  kind: oneOf('at', 'every', 'cron', 'event'),
  mode: oneOf('once', 'continuous'),
  at: optional(time),
  interval_seconds: optional(number),
  cron_expression: optional(text(1)),
  timezone: optional(text(1)),
  expires_at: optional(time),
  expires_in_seconds: optional(number),
  on_timeout: optional(oneOf('wake', 'end')),
  max_fires: optional(number),
  condition: optional(record),
  event_types: optional(list(text(1))),
  filter_actor_type: optional(oneOf('member', 'agent')),
  filter_actor_id: optional(text(1)),
  filter_agent_id: optional(text(1)),
}

interface Input extends Partial<StoredWakeup> {
  kind: StoredWakeup['kind']
  /**
   * The request alone has this field and expires_in_seconds. createWakeup turns them into
   * next_fire_at, expires_at and expiry_seconds before it stores the rule.
   */
  at?: string
  expires_in_seconds?: number
}

/** Validates a time and returns it. Throws if it is not in the future. */
export function firstFire(call: Call, { kind, at, ...rule }: Input): string | undefined {
  const now = call.store.now()
  // Event rules wait for something to happen, so they have no first time.
  if (kind === 'event') return undefined
  if (kind !== 'at') {
    try {
      // An interval has no cron expression, so a pattern for every minute takes its place and the
      // timezone still gets checked.
      readSchedule(kind === 'cron' ? (rule.cron_expression ?? '') : '* * * * *', rule.timezone)
    } catch (error) {
      if (error instanceof UnreadableSchedule) refuse(400, error.message, { code: 'invalid_schedule' })
      throw error
    }
    return nextFire({ kind, ...rule }, now) ?? refuse(400, 'This schedule never comes.', { code: 'invalid_schedule' })
  }
  // A time equal to now is refused too.
  if (!at || Date.parse(at) <= Date.parse(now))
    refuse(400, 'Choose a time that is still to come.', { code: 'past_time' })
  // Normalizes to UTC: 2026-11-12T10:00:00+01:00 becomes 2026-11-12T09:00:00.000Z.
  return new Date(at ?? 0).toISOString()
}

export function createWakeup(call: Call, reference: string, asked: Record<string, unknown>): IssueWakeup {
  const { store, workspace, userId, actor } = call
  const issue = findIssue(call, reference)
  if (isFinished(issue)) refuse(409, 'This issue is finished.', { code: 'issue_closed' })
  const { at, expires_in_seconds, ...input } = readFields(fields, asked, true) as unknown as Input
  const agent = agents.find(store, input.agent_id ?? '')
  // An agent of another workspace or an archived one gets the same answer as one that doesn't
  // exist.
  if (!agent || agent.workspace_id !== workspace.id || agent.archived_at) return gone('agent')
  if (!mayStart(call, agent.id)) refuse(403, 'You may not wake this agent.', { code: 'wakeup_agent_not_invocable' })
  // Disabled rules don't count, so with 20 active ones the next is refused until one is disabled
  // or gone.
  const active = wakeups.list(store, { workspaceId: workspace.id, parentId: issue.id }).filter(({ enabled }) => enabled)
  if (active.length >= MOST_ACTIVE)
    refuse(409, 'This issue has too many rules that wait.', { code: 'wakeup_capacity_exceeded' })
  // An empty event_types list counts as missing; a condition alone is enough.
  if (input.kind === 'event' && !input.condition && !input.event_types?.length)
    refuse(400, 'Say what the agent is to wait for.', { code: 'missing_events' })
  const next_fire_at = firstFire(call, { ...input, ...(at && { at }) })
  // A duration wins over a fixed expires_at. With 3,600 seconds at 09:00, the rule expires at
  // 10:00 by the store's clock.
  const expires_at = expires_in_seconds
    ? new Date(Date.parse(store.now()) + expires_in_seconds * 1000).toISOString()
    : input.expires_at
  // The empty event_types comes before the input, so that a given list replaces it and firesOn
  // still finds a list otherwise. was_met records whether the condition already holds at creation.
  const rule = {
    event_types: [],
    ...input,
    ...(next_fire_at && { next_fire_at }),
    ...(expires_at && { expires_at }),
    ...(expires_in_seconds && { expiry_seconds: expires_in_seconds }),
    enabled: true,
    workspace_id: workspace.id,
    parent_id: issue.id,
    owner_id: userId,
    ...(actor.type === 'agent' && { created_by_agent_id: actor.id }),
    was_met: input.condition ? isMet(store, input.condition, issue) : false,
  }
  return store.commit(() => {
    // Needs the finished rule, because the first time and the expiry are merged into it above.
    const due_at = dueAt(rule)
    const created = insert(call, wakeups, { ...rule, ...(due_at && { due_at }) } as unknown as StoredWakeup, wakeupNews)
    leaveActivity(call, issue, 'wakeup_created', { wakeup: snapshotOf(call, created) })
    return showWakeup(call, created)
  })
}
