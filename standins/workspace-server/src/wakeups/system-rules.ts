/*
 * Wakes or notes the assignee of an issue when its sub-issues or blockers are finished. Settings
 * come in layers: one for the issue, then one for the workspace, then the built-in default.
 * issueRules reports what each rule still waits for, and setSystemRule stores a setting.
 * ringSystemRules finds the issues affected by a finished one, and ring applies the settings,
 * queues a run if an agent does the work, and records the activity.
 */
import type { SystemWakeup, WorkspaceSystemWakeup } from '@quorvel/core/types/wakeup.ts'
import type { Call } from '../engine/call.ts'
import { users } from '../engine/people.ts'
import { records, type Stored } from '../engine/records.ts'
import { change, insert, tell } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { edgesInto, edgesOutOf } from '../issues/blockers.ts'
import { identifierOf, issues, type StoredIssue } from '../issues/issue.ts'
import { leaveActivity } from '../issues/notices.ts'
import { isFinished } from '../issues/show.ts'
import { queueRun, workerOf } from '../runs/runs.ts'

/** The built-in rules. They tell an issue's assignee that its sub-issues or blockers are done. */
const builtIn = {
  child_done: 'The sub-issues are done. Look at what they brought, and finish this issue or say what is missing.',
  blockers_done: 'Nothing blocks this issue any longer. Go on with it.',
} as const
export type SystemRule = keyof typeof builtIn
/**
 * Derived from builtIn like the type, so a new entry there shows up in both.
 */
export const systemRules = Object.keys(builtIn) as SystemRule[]

/** The settings of a rule for one issue, which is the parent, or for the workspace. */
export interface SystemSetting extends Stored {
  workspace_id: string
  rule: SystemRule
  /**
   * Undefined here means that the next layer decides, while false turns the rule off.
   */
  enabled?: boolean
  instruction?: string
}
export const systemSettings = records<SystemSetting>('system_wakeup', 'rule')

/**
 * Without an issueId the list also holds the settings of single issues, so the comparison of
 * parent_id is what picks the workspace's own setting.
 */
export const settingOf = ({ store, workspace }: Call, rule: SystemRule, issueId?: string): SystemSetting | undefined =>
  systemSettings
    .list(store, { workspaceId: workspace.id, ...(issueId && { parentId: issueId }) })
    .find((setting) => setting.rule === rule && setting.parent_id === issueId)

/**
 * Uses || so that an empty instruction falls back to the built-in text.
 */
const instructionOf = (call: Call, rule: SystemRule) => settingOf(call, rule)?.instruction || builtIn[rule]

export function workspaceRule(call: Call, rule: SystemRule): WorkspaceSystemWakeup {
  const own = settingOf(call, rule)
  // Covers the settings of all issues, to count those that have their own for this rule.
  const all = systemSettings.list(call.store, { workspaceId: call.workspace.id })
  return {
    rule,
    enabled: own?.enabled ?? true,
    instruction: own?.instruction ?? '',
    builtin_instruction: builtIn[rule],
    customized: all.filter((setting) => setting.rule === rule && setting.parent_id).length,
  }
}

/** Changes a rule for one issue, or for all issues without a setting of their own. An empty instruction restores the default. */
export function setSystemRule(
  call: Call,
  rule: SystemRule,
  input: { enabled?: boolean; instruction?: string },
  issue?: StoredIssue,
): void {
  const place = { workspace_id: call.workspace.id, rule, ...(issue && { parent_id: issue.id }) }
  call.store.commit(() => {
    // Looks inside the commit for a setting to change, so that saving twice doesn't add a second
    // one for the same place.
    const held = settingOf(call, rule, issue?.id)
    if (held) change(call, systemSettings, held.id, { fields: () => input })
    else insert(call, systemSettings, { ...place, ...input })
    // A change for the whole workspace names no issue in its payload.
    tell(call, [{ type: 'issue_wakeup:changed', payload: issue ? { issue_id: issue.id } : {} }])
  })
}

/** Returns the issues for which a rule waits. For sub-issues with stages, only those of the first unfinished stage. */
function awaited({ store }: Call, issue: StoredIssue, rule: SystemRule) {
  const ids =
    rule === 'blockers_done'
      ? edgesInto(store, [issue.id]).map(({ blocker_id }) => blocker_id)
      : store.db.all<{ id: string }>('SELECT id FROM issues WHERE parent_issue_id = ?', [issue.id]).map(({ id }) => id)
  // Drops repeated ids and those whose issue can't be found.
  const all = [...new Set(ids)].flatMap((id) => issues.find(store, id) ?? [])
  const stages = rule === 'child_done' ? all.flatMap(({ stage }) => stage ?? []) : []
  const open = all.flatMap((one) => (isFinished(one) ? [] : (one.stage ?? [])))
  // With stage 1 finished and 2 and 3 open, this gives 2. Once all are finished it gives the
  // highest, 3. Without any stages it is null and all members count.
  const stage = stages.length > 0 ? Math.min(...(open.length > 0 ? open : [Math.max(...stages)])) : null
  return { stage, staged: stages.length > 0, members: stage === null ? all : all.filter((one) => one.stage === stage) }
}

/**
 * The worker is tried first, so an assignee for whom an agent works shows that agent's name. Null
 * means that there is nobody to tell.
 */
function targetOf({ store }: Call, { assignee_type, assignee_id }: StoredIssue): SystemWakeup['target'] {
  const worker = workerOf({ store }, assignee_type, assignee_id)
  if (worker) return { type: 'agent', name: agents.find(store, worker.agentId)?.name ?? '' }
  const person = assignee_type === 'member' && assignee_id ? users.find(store, assignee_id) : undefined
  return person ? { type: 'member', name: person.name } : null
}

/** Returns the rules that wait for something on this issue. */
export const issueRules = (call: Call, issue: StoredIssue): SystemWakeup[] =>
  systemRules.flatMap((rule) => {
    const { stage, staged, members } = awaited(call, issue, rule)
    // A rule without sub-issues or blockers has nothing to wait for, so it is left out.
    if (members.length === 0) return []
    const own = settingOf(call, rule, issue.id)
    const byDefault = workspaceRule(call, rule).enabled
    const open = members.filter((member) => !isFinished(member))
    const target = targetOf(call, issue)
    // The issue's setting wins over the workspace's. A backlog issue is reported as such even if
    // it also lacks an assignee.
    return {
      rule,
      enabled: own?.enabled ?? byDefault,
      staged,
      stage,
      blocked: issue.status === 'backlog' ? 'backlog' : target ? null : 'no_assignee',
      target: target ?? null,
      instruction: own?.instruction ?? '',
      default_instruction: instructionOf(call, rule),
      total: members.length,
      remaining: open.length,
      waiting: open.map((member) => identifierOf(call, member)),
      workspace_default: byDefault,
    }
  })

/** Called when an issue is finished. Applies the rules of its parent and of the issues that it has blocked. */
export function ringSystemRules(call: Call, finished: StoredIssue): void {
  const { store } = call
  const parent = finished.parent_issue_id ? issues.find(store, finished.parent_issue_id) : undefined
  if (parent) {
    // Counts from the store, so the finished issue must already be saved with its new status, or
    // it would count as open itself. If it has stage 1, open issues in stage 2 don't hold the rule
    // back; if it has no stage, all sub-issues of the parent count.
    const siblings = store.db.get<{ total: number; open: number }>(
      `SELECT count(*) AS total, count(*) FILTER (WHERE status_category NOT IN ('done', 'closed')) AS open
       FROM issues WHERE parent_issue_id = ?1 AND (?2 IS NULL OR stage = ?2)`,
      [parent.id, finished.stage],
    )
    if (siblings?.open === 0)
      ring(call, parent, 'child_done', {
        total: siblings.total,
        ...(finished.stage !== null && { stage: finished.stage }),
      })
  }
  for (const id of new Set(edgesOutOf(store, [finished.id]).map(({ issue_id }) => issue_id))) {
    const waiting = issues.find(store, id)
    // Rings when no blocker is left, so blocked_count must be up to date before this function
    // runs.
    if (waiting?.blocked_count === 0) ring(call, waiting, 'blockers_done')
  }
}

function ring(call: Call, issue: StoredIssue, rule: SystemRule, details: Record<string, unknown> = {}): void {
  const own = settingOf(call, rule, issue.id)
  const isOn = own?.enabled ?? workspaceRule(call, rule).enabled
  // Leaves no activity either when the rule is off or the issue is finished, in the backlog or
  // unassigned.
  if (!isOn || isFinished(issue) || issue.status === 'backlog' || !issue.assignee_id) return
  // The run and the activity are credited to the system, not to whoever finished the other issue.
  const platform: Call = { ...call, actor: { type: 'system', id: 'system' } }
  const worker = workerOf(call, issue.assignee_type, issue.assignee_id)
  // Without a worker, as for a person, no run is queued and the outcome below is notified. The
  // agent gets the issue's own instruction, else the workspace's, else the built-in one.
  const run =
    worker &&
    queueRun(platform, {
      agentId: worker.agentId,
      issue,
      source: 'wakeup',
      trigger_summary: own?.instruction || instructionOf(call, rule),
    })
  leaveActivity(platform, issue, 'wakeup_triggered', {
    rule,
    ...details,
    target_type: issue.assignee_type,
    target_id: issue.assignee_id,
    // People already get a notification in their inbox.
    outcome: run ? (run.isNew ? 'woke' : 'merged') : 'notified',
  })
}
