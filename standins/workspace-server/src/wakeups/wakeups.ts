import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { onBehalfOf } from '../engine/background.ts'
import type { Call } from '../engine/call.ts'
import { users } from '../engine/people.ts'
import { records } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { change } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { agents } from '../families/agents.ts'
import { identifierOf, issues, type StoredIssue } from '../issues/issue.ts'
import { leaveActivity } from '../issues/notices.ts'
import { queueRun } from '../runs/runs.ts'
import { type Alarmed, ringDue } from '../schedules/alarms.ts'
import { nextRuns, readSchedule } from '../schedules/cron.ts'
import { firesOn, isMet, type Occurrence, occurrencesIn } from './events.ts'

/** A rule that starts an agent on an issue, which is the parent. Its owner is the user for whom it was created. */
export interface StoredWakeup
  extends Alarmed, Pick<IssueWakeup, 'kind' | 'mode' | 'enabled' | 'event_types' | 'condition' | 'paused_reason'> {
  workspace_id: string
  parent_id: string
  owner_id: string
  agent_id: string
  instruction: string
  next_fire_at?: string
  interval_seconds?: number
  cron_expression?: string
  timezone?: string
  filter_actor_type?: string
  filter_actor_id?: string
  filter_agent_id?: string
  expires_at?: string
  expiry_seconds?: number
  on_timeout?: 'wake' | 'end'
  timed_out_at?: string
  max_fires?: number
  fire_count?: number
  disabled_at?: string
  last_error?: string
  /** The times when the agent checked the issue and only left a note. */
  checkins?: { id: string; created_at: string; note: string }[]
  last_task_id?: string
  created_by_agent_id?: string
  /** The result of the last check. The rule fires only when it changes from false to true. */
  was_met?: boolean
}

export const wakeups = records<StoredWakeup>('wakeup')

export const wakeupNews = ({ parent_id }: StoredWakeup) => [
  { type: 'issue_wakeup:changed', payload: { issue_id: parent_id } },
]

export function nextFire(
  { kind, interval_seconds = 3600, cron_expression = '', timezone }: Partial<StoredWakeup>,
  after: string,
): string | undefined {
  if (kind === 'every') return new Date(Date.parse(after) + interval_seconds * 1000).toISOString()
  return kind === 'cron' ? nextRuns(readSchedule(cron_expression, timezone), after)[0] : undefined
}

/** The next time to fire or the deadline, whichever is earlier. */
export const dueAt = ({ enabled, next_fire_at, expires_at }: Partial<StoredWakeup>): string | undefined =>
  enabled ? [next_fire_at, expires_at].filter((time) => time !== undefined).toSorted()[0] : undefined

/** Adds the identifier of another issue to a condition that stores only its id. */
function showCondition(call: Pick<Call, 'store' | 'workspace'>, condition: StoredWakeup['condition']) {
  if (condition?.type !== 'other_issue') return condition
  const issue = issues.find(call.store, condition.issue_id)
  return issue ? { ...condition, identifier: identifierOf(call, issue) } : condition
}

export function showWakeup(call: Pick<Call, 'store' | 'workspace'>, rule: StoredWakeup): IssueWakeup {
  const { store } = call
  const { parent_id: issue_id, owner_id, created_by_agent_id: by } = rule
  const nameOf = (id?: string) => (id && (agents.find(store, id)?.name ?? users.find(store, id)?.name)) || ''
  const last = store.db.get<{ status: IssueWakeup['last_task_status'] }>('SELECT status FROM tasks WHERE id = ?', [
    rule.last_task_id ?? '',
  ])
  return {
    ...without(rule, 'parent_id', 'owner_id', 'due_at', 'was_met', 'checkins'),
    issue_id,
    // Nothing wakes an archived agent.
    enabled: rule.enabled && !agents.find(store, rule.agent_id)?.archived_at,
    agent_name: nameOf(rule.agent_id),
    ...(rule.condition && { condition: showCondition(call, rule.condition) }),
    ...(rule.filter_actor_id && { filter_actor_name: nameOf(rule.filter_actor_id) }),
    ...(rule.filter_agent_id && { filter_agent_name: nameOf(rule.filter_agent_id) }),
    ...(last && { last_task_status: last.status }),
    created_by_name: nameOf(owner_id),
    ...(by && { created_by_agent: true, source_agent_name: nameOf(by) }),
  } as IssueWakeup
}

/** The data of a rule that its timeline entries keep, because the rule can change or be deleted. */
export const snapshotOf = (call: Pick<Call, 'store' | 'workspace'>, rule: StoredWakeup) => ({
  ...without(showWakeup(call, rule), 'instruction'),
  created_by: rule.owner_id,
})

interface Reason {
  events?: string[]
  actor_id?: string
  /** The rule fires because its deadline has passed. That gets a timeline entry of its own. */
  isDeadline?: true
}

/** Makes the platform the author of a timeline entry, because rules fire automatically. */
const platform = (call: Call): Call => ({ ...call, actor: { type: 'system', id: 'system' } })

/** Starts the agent. Disables a one-time rule, or one that has reached its limit. */
export function fire(call: Call, rule: StoredWakeup, issue: StoredIssue, reason: Reason = {}): void {
  const { store } = call
  const { task, isNew } = queueRun(call, {
    agentId: rule.agent_id,
    issue,
    source: 'wakeup',
    wakeup_id: rule.id,
    trigger_summary: rule.instruction,
  })
  const fire_count = (rule.fire_count ?? 0) + 1
  const isSpent = rule.mode === 'continuous' && rule.max_fires !== undefined && fire_count >= rule.max_fires
  const enabled = rule.mode === 'continuous' && !isSpent && rule.enabled
  const next_fire_at = enabled ? nextFire(rule, store.now()) : rule.next_fire_at
  const next = { fire_count, last_task_id: task.id, enabled, next_fire_at }
  const changed = change(call, wakeups, rule.id, {
    fields: (held) => ({
      ...next,
      ...(isSpent && { paused_reason: 'max_fires' as const }),
      due_at: dueAt({ ...held, ...next }),
    }),
    announce: wakeupNews,
  })
  const wakeup = snapshotOf(call, changed)
  if (!reason.isDeadline)
    leaveActivity(platform(call), issue, 'wakeup_triggered', { wakeup, outcome: isNew ? 'woke' : 'merged', ...reason })
  if (isSpent)
    leaveActivity(platform(call), issue, 'wakeup_paused', { wakeup, reason: 'max_fires', limit: rule.max_fires })
}

/** Ends a rule whose deadline has passed. */
function timeOut(call: Call, rule: StoredWakeup, issue: StoredIssue): void {
  const woke = rule.kind === 'event' && rule.on_timeout === 'wake'
  if (woke) fire(call, rule, issue, { isDeadline: true })
  const timed_out_at = call.store.now()
  const ended = change(call, wakeups, rule.id, {
    fields: () => ({ enabled: false, timed_out_at, due_at: undefined }),
    announce: wakeupNews,
  })
  leaveActivity(platform(call), issue, 'wakeup_timed_out', { wakeup: snapshotOf(call, ended), woke })
}

const isOpen = ({ status_category }: StoredIssue) => status_category !== 'done' && status_category !== 'closed'

/** Does nothing while the rule's issue is finished. The rule continues if the issue is reopened. */
function withOpenIssue(store: Store, rule: StoredWakeup, act: (call: Call, issue: StoredIssue) => void): void {
  const issue = issues.find(store, rule.parent_id)
  const call = onBehalfOf(store, rule.workspace_id, rule.owner_id)
  if (issue && call && isOpen(issue) && !agents.find(store, rule.agent_id)?.archived_at) act(call, issue)
}

export const ringWakeups = (store: Store): number | undefined =>
  ringDue(store, wakeups, (rule) =>
    withOpenIssue(store, rule, (call, issue) => {
      const isOver = rule.expires_at !== undefined && rule.expires_at <= store.now()
      if (isOver) timeOut(call, rule, issue)
      else fire(call, rule, issue)
    }),
  )

/** Fires rules that wait for an event, until the returned function is called. */
export function listenForWakeups(store: Store): () => void {
  return store.onAnnounced((news) => {
    const occurrences = occurrencesIn(news)
    if (occurrences.length === 0) return
    for (const workspaceId of new Set(news.map((one) => one.workspaceId ?? '')))
      for (const rule of wakeups.list(store, { workspaceId }))
        if (rule.enabled && rule.kind === 'event') store.commit(() => look(store, rule, occurrences))
  })
}

function look(store: Store, rule: StoredWakeup, occurrences: Occurrence[]): void {
  withOpenIssue(store, rule, (call, issue) => {
    if (!rule.condition) {
      const event = occurrences.find((occurrence) => firesOn(rule, occurrence))
      if (event) fire(call, rule, issue, { events: [event.type] })
      return
    }
    const met = isMet(store, rule.condition, issue)
    if (met === (rule.was_met ?? false)) return
    wakeups.update(store, { ...rule, was_met: met }, rule)
    if (met) fire(call, rule, issue)
  })
}
