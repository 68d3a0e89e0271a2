/*
 * Serves the rules that wake agents on issues: lists across the workspace, the rules of one issue,
 * and the built-in system rules. Changes to the instruction and to whether a rule is enabled pass
 * through `edit`, which checks permission and works out `due_at` anew. The lists start from
 * `visibleRules`, which leaves out issues that the user can't see, and `listedRows` adds runs and
 * system rules to it for the page and its counts. Single rules are looked up with `found`, which
 * ties them to the issue in the path.
 */
import type { WorkspaceWakeup } from '@quorvel/core/types/wakeup.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { flag, optional, readFields, text, time } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, inWorkspace } from '../engine/routes.ts'
import { change, remove } from '../engine/write.ts'
import { findIssue, identifierOf, issues, type StoredIssue } from '../issues/issue.ts'
import { isFinished } from '../issues/show.ts'
import { cancelRuns, openStates, toTask } from '../runs/task.ts'
import { isMet } from '../wakeups/events.ts'
import {
  issueRules,
  setSystemRule,
  type SystemRule,
  systemRules,
  systemSettings,
  workspaceRule,
} from '../wakeups/system-rules.ts'
import { createWakeup, firstFire, instruction, longestInstruction } from '../wakeups/create-wakeup.ts'
import { dueAt, fire, showWakeup, type StoredWakeup, wakeupNews, wakeups } from '../wakeups/wakeups.ts'
import { agents } from './agents.ts'

/**
 * Besides admins and the owner of the rule, the owner of the woken agent may manage it, because
 * the rule makes that agent run.
 */
const mayManage = (call: WorkspaceCall, rule: StoredWakeup) =>
  atLeast(call, 'admin') ||
  rule.owner_id === call.userId ||
  agents.find(call.store, rule.agent_id)?.owner_id === call.userId

function found(call: WorkspaceCall): { rule: StoredWakeup; issue: StoredIssue } {
  const issue = findIssue(call, call.params['id'] ?? '')
  const rule = wakeups.find(call.store, call.params['wakeupId'] ?? '')
  // A rule that exists but belongs to another issue counts as gone. Without this comparison, the
  // issue in the path would say nothing about access to the rule.
  return rule?.parent_id === issue.id ? { rule, issue } : gone('rule')
}

/**
 * Takes a function rather than ready fields, because some new values depend on the held rule and
 * its issue.
 */
function edit(call: WorkspaceCall, fieldsOf: (held: StoredWakeup, issue: StoredIssue) => Partial<StoredWakeup>) {
  const { rule, issue } = found(call)
  // A client can send the revision or the instruction that it last saw, and `change` gets them as
  // expected values. Each is passed on only if it has the right type, and a revision of 0 counts
  // as not sent.
  const { revision, expected_instruction } = call.body
  return showWakeup(
    call,
    change(call, wakeups, rule.id, {
      may: (held) => mayManage(call, held),
      expected: {
        ...(typeof revision === 'number' && revision > 0 && { revision }),
        ...(typeof expected_instruction === 'string' && { instruction: expected_instruction }),
      },
      fields(held) {
        // The new fields are laid over the held ones before `dueAt` is called, so the due time
        // fits the rule as it will be saved. A field set to undefined also overrides the held
        // value here.
        const next = fieldsOf(held, issue)
        return { ...next, due_at: dueAt({ ...held, ...next }) }
      },
      announce: wakeupNews,
    }),
  )
}

/**
 * The keys must be present with undefined as their value. If they were left out, the spread in
 * `edit` would keep the old marks, and an enabled rule would still look paused or timed out.
 */
const ended = { disabled_at: undefined, paused_reason: undefined, timed_out_at: undefined }

function enable(call: WorkspaceCall) {
  const { rearm, at } = readFields({ rearm: optional(flag), at: optional(time) }, call.body, true)
  return edit(call, (held, issue) => {
    if (isFinished(issue)) refuse(409, 'This issue is finished.', { code: 'issue_closed' })
    // An event rule waits for no time, so it has none. For other kinds, a time in the request wins
    // over the held one, and `firstFire` works out the next time from it.
    const next_fire_at =
      held.kind === 'event'
        ? undefined
        : firstFire(call, { ...held, at: (at as string | undefined) ?? held.next_fire_at ?? '' })
    // The expiry starts over from now. With `expiry_seconds` at 3600, a rule enabled at 10:00
    // expires at 11:00, however long it was off. Rules without an expiry keep `expires_at` as it
    // is.
    const deadline =
      held.expiry_seconds && new Date(Date.parse(call.store.now()) + held.expiry_seconds * 1000).toISOString()
    // With `rearm`, the count of fires starts again at 0, and `was_met` takes the present state of
    // the condition, or false for a rule without one. Without it, both keep their values from
    // before the rule was disabled.
    return {
      ...ended,
      enabled: true,
      next_fire_at,
      ...(deadline && { expires_at: deadline }),
      ...(rearm === true && {
        fire_count: 0,
        was_met: held.condition ? isMet(call.store, held.condition, issue) : false,
      }),
    }
  })
}

/** Also cancels a run of the rule that hasn't started yet. */
const disable = (call: WorkspaceCall) =>
  call.store.commit(() => {
    const { rule } = found(call)
    // The edit must come before the cancelling, because it holds the permission check. If it
    // throws, no run is touched.
    const shown = edit(call, () => ({ enabled: false, disabled_at: call.store.now() }))
    const last = call.store.db.get<{ status: string }>('SELECT status FROM tasks WHERE id = ?', [
      rule.last_task_id ?? '',
    ])
    // A run in any other state, such as one that is already running, is left to finish.
    if (rule.last_task_id && (last?.status === 'queued' || last?.status === 'deferred'))
      cancelRuns(call, { taskId: rule.last_task_id })
    return shown
  })

/** Returns all rules on issues that the user can see, newest first. */
function visibleRules(call: WorkspaceCall) {
  // The sight is worked out once and used for all rules.
  const sight = sightOfCall(call)
  return wakeups
    .list(call.store, { workspaceId: call.workspace.id })
    .toReversed()
    .flatMap((rule) => {
      // A rule whose issue can't be found is left out, like one on an issue that the user can't
      // see.
      const issue = issues.find(call.store, rule.parent_id)
      return issue && canSee(sight, issue.project_id) ? [{ rule, issue }] : []
    })
}

/**
 * A rule that someone turned off has no `paused_reason`, so it isn't listed here. The order is by
 * last change, newest first, unlike the order by creation in `visibleRules`.
 */
const paused = (call: WorkspaceCall) =>
  visibleRules(call)
    .map(({ rule }) => rule)
    .filter(({ paused_reason, enabled }) => paused_reason && !enabled)
    .toSorted((one, other) => (one.updated_at < other.updated_at ? 1 : -1))
    .map((rule) => showWakeup(call, rule))

/**
 * Returns text in ISO format, because it is compared as text with `created_at`.
 */
const weekAgo = ({ store }: WorkspaceCall) => new Date(Date.parse(store.now()) - 7 * 86_400_000).toISOString()

/**
 * Builds the rows for the page and the counts: first the stored rules, then the system rules that
 * have settings on single issues.
 */
function listedRows(call: WorkspaceCall): WorkspaceWakeup[] {
  const { store } = call
  const place = (issue: StoredIssue) => ({
    issue_id: issue.id,
    issue_identifier: identifierOf(call, issue),
    issue_title: issue.title,
    issue_closed: isFinished(issue),
  })
  const rules = visibleRules(call).map(({ rule, issue }): WorkspaceWakeup => {
    // The rule's id is inside the JSON document of the task, not in a column. The newest run comes
    // first, which the choice of `task` below relies on.
    const runs = store.db
      .all(`SELECT * FROM tasks WHERE issue_id = ? AND document ->> 'wakeup_id' = ? ORDER BY created_at DESC`, [
        issue.id,
        rule.id,
      ])
      .map((row) => toTask(row))
    const open = runs.filter(({ status }) => openStates.includes(status))
    // An open run is preferred even if a newer one has ended. If the newest run is completed and
    // the one before it is still running, the running one is shown. Without open runs, it is the
    // newest of all.
    const task = open[0] ?? runs[0]
    return {
      ...showWakeup(call, rule),
      ...place(issue),
      source: rule.created_by_agent_id ? 'agent' : 'member',
      ...(rule.created_by_agent_id && { source_agent_id: rule.created_by_agent_id }),
      can_manage: mayManage(call, rule),
      runs_7d: runs.filter(({ created_at }) => created_at > weekAgo(call)).length,
      active_runs: open.length,
      task: task ?? null,
    }
  })
  const own = systemSettings
    .list(store, { workspaceId: call.workspace.id })
    .filter(({ rule }) => rule === 'child_done')
    .flatMap((setting): WorkspaceWakeup[] => {
      // A setting that belongs to no single issue finds none here and gives no row.
      const issue = issues.find(store, setting.parent_id ?? '')
      if (!issue || !canSee(sightOfCall(call), issue.project_id)) return []
      // The assigned agent is shown as the one that the rule wakes. With a squad, a member or
      // nobody assigned, the row has no `agent_id` and an empty name.
      const agent = issue.assignee_type === 'agent' ? agents.find(store, issue.assignee_id ?? '') : undefined
      // No wakeup record stands behind this row, so its id is made from the issue's, and the
      // routes for single wakeups can't find it. A setting that doesn't say whether it is enabled
      // counts as enabled.
      return [
        {
          id: `system:${issue.id}`,
          ...place(issue),
          ...(agent && { agent_id: agent.id }),
          agent_name: agent?.name ?? '',
          kind: 'event',
          mode: 'continuous',
          enabled: setting.enabled ?? true,
          event_types: [],
          condition: { type: 'children_done' },
          source: 'system',
          can_manage: true,
          runs_7d: 0,
          active_runs: 0,
          task: null,
        },
      ]
    })
  return [...rules, ...own]
}

const scopes: Record<string, (row: WorkspaceWakeup) => boolean> = {
  all: () => true,
  // A disabled rule stays active while one of its runs is open. On a closed issue, no rule is
  // active.
  active: ({ enabled, issue_closed, active_runs }) => !issue_closed && (enabled || (active_runs ?? 0) > 0),
  paused: ({ enabled, paused_reason }) => !enabled && Boolean(paused_reason),
}
/**
 * The scopes overlap, so the counts don't add up. An enabled rule on an open issue is counted
 * under both `all` and `active`.
 */
const countsOf = (rows: WorkspaceWakeup[]) =>
  Object.fromEntries(Object.entries(scopes).map(([scope, holds]) => [scope, rows.filter((row) => holds(row)).length]))

function listPage(call: WorkspaceCall) {
  // A parameter that isn't in the query becomes an empty string, which each filter below takes as
  // no restriction.
  const get = (key: string) => call.query.get(key) ?? ''
  const all = listedRows(call)
  const kind = get('kind')
  // 'recurring' is no kind of its own but stands for both 'every' and 'cron'. With 'all' or
  // nothing, `kinds` is undefined and the filter lets each row pass.
  const kinds = kind === 'recurring' ? ['every', 'cron'] : kind && kind !== 'all' ? [kind] : undefined
  const words = get('search').toLowerCase()
  // An unknown scope falls back to `all`. The search looks for the whole text in the identifier,
  // title and instruction joined by spaces, without regard to case.
  const rows = all
    .filter((row) => (scopes[get('scope')] ?? scopes['all'])?.(row))
    .filter((row) => !kinds || kinds.includes(row.kind))
    .filter((row) => !get('source') || row.source === get('source'))
    .filter((row) => !get('agent_id') || row.agent_id === get('agent_id'))
    .filter((row) => `${row.issue_identifier} ${row.issue_title} ${row.instruction}`.toLowerCase().includes(words))
  const offset = Number(get('offset')) || 0
  // The agents come from all rows, not from the filtered ones, so choosing one agent doesn't
  // remove the others from the choice. The map keeps one entry for each agent.
  const woken = new Map(all.flatMap(({ agent_id, agent_name }) => (agent_id ? [[agent_id, agent_name]] : [])))
  // `total` is counted after the filters but before the cut, and `counts` before the filters. With
  // 120 matching rows and an offset of 100, there are 20 items and a total of 120. A limit of 0 or
  // plain text means 50.
  return {
    items: rows.slice(offset, offset + (Number(get('limit')) || 50)),
    total: rows.length,
    counts: countsOf(all),
    agents: [...woken].map(([id, name]) => ({ id, name })),
  }
}

/** Returns all active rules, each with the number of active rules on its issue. */
function summaries(call: WorkspaceCall) {
  const active = visibleRules(call)
    .filter(({ issue }) => !isFinished(issue))
    .map(({ rule }) => showWakeup(call, rule))
    .filter(({ enabled }) => enabled)
  // The number is counted within the active rules, so disabled ones don't add to it. If an issue
  // has two active rules and a disabled one, both active rules carry a 2.
  return active.map((rule) => ({
    ...rule,
    active_count: active.filter(({ issue_id }) => issue_id === rule.issue_id).length,
  }))
}

/**
 * The cast is needed because `includes` expects a `SystemRule`, while the path can hold any text.
 * An unknown name counts as gone.
 */
const ruleIn = ({ params }: WorkspaceCall) =>
  systemRules.includes(params['rule'] as SystemRule) ? (params['rule'] as SystemRule) : gone('rule')

const ruleInput = (call: WorkspaceCall) =>
  readFields({ enabled: optional(flag), instruction: optional(text(0, longestInstruction)) }, call.body, false)

export const wakeupRoutes = [
  forMembers('GET /api/issue-wakeups', listPage),
  inWorkspace('GET /api/issue-wakeups/counts', (call) => {
    const rows = listedRows(call)
    // Takes the order from `paused` but the rows from `listedRows`, since only those carry the
    // issue, the runs and `can_manage`.
    const latest = paused(call).flatMap(({ id }) => rows.find((row) => row.id === id) ?? [])
    return { counts: countsOf(rows), items: latest }
  }),
  inWorkspace('GET /api/issue-wakeups/paused', paused),
  inWorkspace('GET /api/issue-wakeups/summaries', summaries),

  inWorkspace('GET /api/issues/:id/wakeups', (call) => {
    const issue = findIssue(call, call.params['id'] ?? '')
    const rules = wakeups.list(call.store, { workspaceId: call.workspace.id, parentId: issue.id })
    return rules.toReversed().map((rule) => showWakeup(call, rule))
  }),
  forMembers('POST /api/issues/:id/wakeups', (call) => createWakeup(call, call.params['id'] ?? '', call.body)),
  forMembers('PATCH /api/issues/:id/wakeups/:wakeupId', (call) =>
    edit(call, () => readFields({ instruction }, call.body, true)),
  ),
  forMembers('POST /api/issues/:id/wakeups/:wakeupId/disable', disable),
  forMembers('POST /api/issues/:id/wakeups/:wakeupId/enable', enable),
  forMembers('POST /api/issues/:id/wakeups/:wakeupId/trigger', (call) =>
    call.store.commit(() => {
      const { rule, issue } = found(call)
      // `fire` gets no permission check from here, unlike `change` and `remove`, which are given
      // `may`. So the check must stand before it.
      if (!mayManage(call, rule)) forbidden('wake this agent')
      fire(call, rule, issue, { events: ['wakeup.manual'], actor_id: call.userId })
      // The rule is looked up again, so the answer shows it as it is after the firing and not as
      // it was read above.
      return showWakeup(call, found(call).rule)
    }),
  ),
  forMembers(
    'DELETE /api/issues/:id/wakeups/:wakeupId',
    (call) =>
      void remove(call, wakeups, found(call).rule.id, { may: (held) => mayManage(call, held), announce: wakeupNews }),
  ),
  inWorkspace('GET /api/issues/:id/wakeups/:wakeupId/runs', (call) => {
    const { rule, issue } = found(call)
    // The note is renamed to the field that clients get, and the rest of the check-in is kept as
    // it is.
    const checkins = (rule.checkins ?? []).map(({ note, ...run }) => ({ ...run, checkin_note: note }))
    // The limit of 20 applies to the tasks alone, and all check-ins are added to them. SQLite
    // returns 0 or 1 for EXISTS, which is turned into a boolean afterwards.
    const runs = call.store.db
      .all<{ id: string; created_at: string; status: string; commented: number }>(
        `SELECT id, created_at, status, EXISTS (SELECT 1 FROM comments WHERE source_task_id = tasks.id) AS commented
         FROM tasks WHERE issue_id = ? AND document ->> 'wakeup_id' = ? ORDER BY created_at DESC LIMIT 20`,
        [issue.id, rule.id],
      )
      .map((run) => ({ ...run, commented: run.commented === 1 }))
    // Both lists must be sorted together, because check-ins and tasks can alternate in time.
    return [...checkins, ...runs].toSorted((one, other) => (one.created_at < other.created_at ? 1 : -1))
  }),

  inWorkspace('GET /api/issues/:id/system-wakeups', (call) =>
    issueRules(call, findIssue(call, call.params['id'] ?? '')),
  ),
  forMembers('PUT /api/issues/:id/system-wakeups/:rule', (call) =>
    setSystemRule(call, ruleIn(call), ruleInput(call), findIssue(call, call.params['id'] ?? '')),
  ),
  inWorkspace('GET /api/system-wakeups', (call) => systemRules.map((rule) => workspaceRule(call, rule))),
  forAdmins('PUT /api/system-wakeups/:rule', (call) => setSystemRule(call, ruleIn(call), ruleInput(call))),
]
