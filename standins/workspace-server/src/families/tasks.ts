/*
 * Lists, counts, previews, cancels and restarts the runs of agents. Most lookups of runs go
 * through tasksWhere, which applies the caller's visibility, and findTask builds on it so that
 * routes that act on a single run refuse one the caller can't see. Routes that start or cancel
 * runs check first and then write inside a commit, through queueRun and cancelRuns. Some of the
 * statistics ask the database directly and return counts rather than runs.
 */
import { canEditAgent } from '@quorvel/core/agents/permissions.ts'
import type { AgentTask, TaskUsage } from '@quorvel/core/types/task.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import type { Value } from '../engine/database.ts'
import { chats } from '../chat/chats.ts'
import { settleCancelled } from '../chat/pending.ts'
import { findHere } from '../engine/find-here.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { list, oneOf, optional, readFields, text } from '../engine/fields.ts'
import { canStart } from '../issues/issue-runs.ts'
import { findIssue, issues } from '../issues/issue.ts'
import { all, sql } from '../issues/query/condition.ts'
import { compile } from '../issues/query/filters.ts'
import { receiptOfContext } from '../runs/context-receipt.ts'
import { checkStart, queueRun, type RunRequest, workerOf } from '../runs/runs.ts'
import { cancelRuns, toTask } from '../runs/task.ts'
import { agents } from './agents.ts'
import { catalogOf } from './statuses.ts'

const dayLong = 24 * 60 * 60 * 1000
/**
 * Counts back from the store's clock, not the system's. The result is ISO text because the queries
 * compare it with stored times as text.
 */
const ago = ({ store }: WorkspaceCall, days: number) => new Date(Date.parse(store.now()) - days * dayLong).toISOString()

/** Returns the workspace's runs that match the condition, without those on issues that the user can't see. */
function tasksWhere(call: WorkspaceCall, condition: string, values: Value[], order = 'created_at DESC'): AgentTask[] {
  const sight = sightOfCall(call)
  // condition and order become part of the SQL, so they must be fixed text, with outside values
  // passed through values. The condition follows an AND without brackets, so one that contains OR
  // has to bring its own. Chat runs are kept just for the owner of the chat. The added project_id
  // serves the visibility filter and is taken off before toTask.
  return call.store.db
    .all(
      `SELECT tasks.*, (SELECT project_id FROM issues WHERE issues.id = tasks.issue_id) AS project_id FROM tasks
       WHERE workspace_id = ? AND ${condition} ORDER BY ${order}`,
      [call.workspace.id, ...values],
    )
    .filter(({ project_id, issue_id }) => issue_id === null || canSee(sight, project_id as string | null))
    .filter(({ chat_session_id: chat }) => !chat || chats.find(call.store, String(chat))?.owner_id === call.userId)
    .map(({ project_id: _, ...row }) => toTask(row))
}

function findTask(call: WorkspaceCall, id = ''): AgentTask {
  // A run that the caller can't see ends the same way as one that doesn't exist.
  return tasksWhere(call, 'id = ?', [id])[0] ?? gone('run')
}

function listRuns(call: WorkspaceCall): AgentTask[] {
  const issue = findIssue(call, call.params['id'] ?? '')
  if (call.query.get('scope') !== 'subtree') return tasksWhere(call, 'issue_id = ?', [issue.id])
  // Starts from the issue itself and adds children level by level. UNION drops ids that were
  // already found, so the recursion ends even if parents form a circle.
  return tasksWhere(
    call,
    `issue_id IN (WITH RECURSIVE tree(id) AS (SELECT ? UNION SELECT issues.id FROM issues JOIN tree ON parent_issue_id = tree.id)
     SELECT id FROM tree)`,
    [issue.id],
  )
}

function listOfAgent(call: WorkspaceCall): Response {
  // A missing, zero or unreadable limit becomes 200, and 1000 is cut to 200, while 50 stays 50.
  const limit = Math.min(200, Number(call.query.get('limit')) || 200)
  // The cursor is the time and id of the last run received, joined by a bar. Comparing both, in
  // the same order as the sorting, separates runs that were created at the same moment. Without a
  // cursor, the time defaults to a character that sorts after any ISO time, so the list starts at
  // the newest run.
  const [time = '\uFFFF', id = ''] = call.query.get('before')?.split('|') ?? []
  const tasks = tasksWhere(
    call,
    'agent_id = ? AND (created_at, id) < (?, ?)',
    [call.params['id'] ?? '', time, id],
    `created_at DESC, id DESC LIMIT ${limit + 1}`,
  )
  const page = tasks.slice(0, limit)
  const last = page.at(-1)
  return Response.json(page, {
    headers: tasks.length > limit && last ? { 'X-Agent-Tasks-Next-Cursor': `${last.created_at}|${last.id}` } : {},
  })
}

function listWorking(call: WorkspaceCall) {
  const { store, query } = call
  // The alias has to match the one in the join below, because both the compiled filter and the
  // parent condition refer to it.
  const issue = 'i'
  const from = { call, today: '', issue }
  const relation = query.get('relation') as 'any'
  const parent = query.get('parent')
  const where = all([
    compile(
      {
        scope: query.get('scope') === 'mine' ? { kind: 'my', relation: relation ?? 'any' } : { kind: 'workspace' },
        filters: { include_sub_issues: true },
      },
      from,
    ),
    ...(parent ? [sql('i.parent_issue_id = ?', parent)] : []),
  ])
  // Counts runs, not issues: an agent with two runs on one issue gets 2. The join leaves out runs
  // without an issue.
  return store.db.all(
    `SELECT agent_id AS id, count(*) AS running_task_count FROM tasks JOIN issues i ON i.id = issue_id
     WHERE tasks.status = 'running' AND ${where.sql} GROUP BY agent_id ORDER BY running_task_count DESC, agent_id`,
    where.values,
  )
}

/**
 * usageOf adds up these fields both per model and in total, so a field added here appears in both.
 */
const tokens = ['input_tokens', 'output_tokens', 'cache_read_tokens', 'cache_write_tokens', 'cost_usd_ticks'] as const

/** Returns the total usage of all runs of an issue, and that of each model. */
function usageOf(call: WorkspaceCall) {
  // Uses the same listing as the runs route, so scope=subtree also includes the usage of
  // sub-issues.
  const runs = listRuns(call)
  const models = new Map<string, TaskUsage>()
  for (const usage of runs.flatMap((run) => run.usage ?? [])) {
    // Usage is grouped by provider and model together. Two entries with 100 and 50 input tokens
    // for one model and one with 30 for another give 150 and 30 per model and 180 in total. A
    // missing number counts as 0.
    const key = `${usage.provider}/${usage.model}`
    const held = models.get(key) ?? { provider: usage.provider ?? '', model: usage.model ?? '' }
    for (const field of tokens) held[field] = (held[field] ?? 0) + (usage[field] ?? 0)
    models.set(key, held)
  }
  const usage = [...models.values()]
  const sums = Object.fromEntries(
    tokens.map((field) => [field, usage.reduce((sum, one) => sum + (one[field] ?? 0), 0)]),
  )
  // task_count is the number of runs listed, including those that have no usage yet.
  return { ...sums, task_count: runs.length, usage }
}

/** Returns the runs that a comment or change would start. Uses the same rules as the write itself. */
function previewTriggers(call: WorkspaceCall) {
  const { issue_ids, assignee_type, assignee_id, status } = readFields(
    {
      issue_ids: optional(list(text(1))),
      assignee_type: optional(oneOf('member', 'agent', 'squad')),
      assignee_id: optional(text(1)),
      status: optional(text(1)),
    },
    call.body,
    true,
  ) as { issue_ids?: string[]; assignee_type?: string; assignee_id?: string; status?: string }
  const catalog = catalogOf(call.store, call.workspace.id)
  // Asks whether an issue with this status could start a run. A key that is not in the catalog
  // counts as unstarted.
  const after = (key: string) => {
    const status_category = catalog.find((entry) => entry.key === key)?.category ?? 'unstarted'
    return canStart({ status: key, status_category })
  }
  const started = issue_ids
    ? issue_ids.flatMap((id) => {
        const held = issues.find(call.store, id)
        if (!held || !after(status ?? held.status)) return []
        // Naming the present assignee again is not a reassignment.
        const isReassigned = assignee_id !== undefined && assignee_id !== held.assignee_id
        if (!isReassigned && held.status !== 'backlog') return []
        return (
          (isReassigned
            ? workerOf(call, assignee_type ?? null, assignee_id)
            : workerOf(call, held.assignee_type, held.assignee_id)) ?? []
        )
      })
    : after(status ?? 'todo')
      ? [workerOf(call, assignee_type ?? null, assignee_id ?? null) ?? []].flat()
      : []
  return { triggers: started.map(({ agentId }) => ({ agent_id: agentId })), total_count: started.length }
}

/** Restarts the run in which an agent writes an issue, with the original request. */
function retryCreation(call: WorkspaceCall) {
  const { id, status, agent_id } = findTask(call, call.params['id'])
  // The original request is read from the stored document. If there is none, the empty object
  // fails the source test below and the retry is refused.
  const row = call.store.db.get<{ document: string }>('SELECT document FROM tasks WHERE id = ?', [id])
  const given = JSON.parse(row?.document ?? '{}') as Omit<RunRequest, 'agentId'>
  if (given.source !== 'quick_create' || status !== 'failed')
    return refuse(409, 'Only a failed attempt to write an issue can be repeated.', { code: 'task_not_retryable' })
  // Its result is not used, so it has to throw to stop the retry before anything is queued.
  checkStart(call, agent_id)
  const { source, trigger_summary = '', new_issue = {}, source_context } = given
  // Carries over just the parts that describe the request, so the new run doesn't inherit the
  // state of the failed one.
  const request = { agentId: agent_id, source, trigger_summary, new_issue, ...(source_context && { source_context }) }
  return call.store.commit(() => queueRun(call, request).task)
}

/**
 * The snapshot contains unfinished runs and those completed within the last day. Activity is
 * grouped by agent and by the first ten characters of created_at, filled up to midnight UTC. Its
 * duration adds up differences in days times 86,400,000, so half a day is about 43,200,000
 * milliseconds, and runs that lack a start or an end add nothing. The messages route calls
 * findTask first because its own query checks no visibility.
 */
export const taskRoutes = [
  forMembers('POST /api/tasks/:id/retry-source-context', retryCreation),
  inWorkspace('GET /api/issues/:id/task-runs', listRuns),
  inWorkspace('GET /api/issues/:id/usage', usageOf),
  inWorkspace('GET /api/agents/:id/tasks', listOfAgent),
  inWorkspace('GET /api/working-agents', listWorking),
  inWorkspace('POST /api/issues/preview-trigger', previewTriggers),
  inWorkspace('GET /api/agent-task-snapshot', (call) =>
    tasksWhere(call, `(completed_at IS NULL OR completed_at > ?)`, [ago(call, 1)]),
  ),
  inWorkspace('GET /api/agent-activity', (call) =>
    call.store.db.all(
      `SELECT agent_id, substr(created_at, 1, 10) || 'T00:00:00.000Z' AS bucket_at, count(*) AS task_count,
         count(*) FILTER (WHERE status = 'failed') AS failed_count,
         count(*) FILTER (WHERE status = 'completed') AS completed_count,
         count(*) FILTER (WHERE status = 'cancelled') AS cancelled_count,
         count(started_at) FILTER (WHERE completed_at IS NOT NULL) AS duration_count,
         coalesce(CAST(sum(julianday(completed_at) - julianday(started_at)) * 86400000 AS INTEGER), 0) AS duration_ms
       FROM tasks WHERE workspace_id = ? AND created_at > ? GROUP BY 1, 2 ORDER BY 1, 2`,
      [call.workspace.id, ago(call, 30)],
    ),
  ),
  inWorkspace('GET /api/agent-run-counts', (call) =>
    call.store.db.all(
      'SELECT agent_id, count(*) AS run_count FROM tasks WHERE workspace_id = ? AND created_at > ? GROUP BY agent_id',
      [call.workspace.id, ago(call, 30)],
    ),
  ),
  inWorkspace('GET /api/tasks/:id/messages', (call) =>
    call.store.db
      .all<{ document: string }>('SELECT document FROM task_messages WHERE task_id = ? ORDER BY seq', [
        findTask(call, call.params['id']).id,
      ])
      .map(({ document }) => JSON.parse(document) as unknown),
  ),
  inWorkspace('GET /api/tasks/:id/context-receipt', (call) =>
    receiptOfContext(call, findTask(call, call.params['id'])),
  ),
  inWorkspace('POST /api/issues/:id/tasks/:taskId/cancel', (call) => {
    const task = findTask(call, call.params['taskId'])
    // cancelRuns returns the runs it cancelled. If there was nothing to cancel, the run is read
    // again and returned as it stands.
    return call.store.commit(() => cancelRuns(call, { taskId: task.id })[0]) ?? findTask(call, task.id)
  }),
  inWorkspace('POST /api/tasks/:id/cancel', (call) => {
    const task = findTask(call, call.params['id'])
    const expected = call.query.get('expected_status')
    // Lets a client cancel a run just while it is in the state the user saw. If 'queued' is
    // expected and the run is already running, it is refused and continues.
    if (expected && task.status !== expected)
      refuse(409, 'This run has started meanwhile.', { code: 'task_not_queued', status: task.status })
    // Cancelling the run and settling its chat belong in one commit, so that the chat isn't left
    // waiting for a run that has ended.
    return call.store.commit(() => {
      cancelRuns(call, { taskId: task.id })
      return task.chat_session_id ? settleCancelled(call, task, call.query.get('queue_action')) : {}
    })
  }),
  inWorkspace('POST /api/agents/:id/tasks/cancel', (call) => {
    const agent = findHere(call, agents)
    // This also cancels runs that other users have started.
    if (!canEditAgent(agent, call).allowed) forbidden('stop everything that this agent does')
    return { cancelled: call.store.commit(() => cancelRuns(call, { agentId: agent.id })).length }
  }),
  inWorkspace('POST /api/issues/:id/tasks/:taskId/rerun', (call) => {
    const issue = findIssue(call, call.params['id'] ?? '')
    // A run without a stored attempt counts as the first, so its rerun becomes attempt 2.
    const {
      id,
      agent_id,
      squad_id,
      attempt = 1,
      trigger_comment_id,
      trigger_summary,
    } = findTask(call, call.params['taskId'])
    // Has to come before the commit, so that a refused start queues nothing. The new run names the
    // old one as its parent and takes over the trigger fields that are set. If the old run
    // belonged to a squad, the new one is queued as a leader task of that squad.
    checkStart(call, agent_id)
    call.store.commit(() =>
      queueRun(call, {
        agentId: agent_id,
        issue,
        source: 'rerun',
        parent_task_id: id,
        attempt: attempt + 1,
        ...(trigger_comment_id && { trigger_comment_id }),
        ...(trigger_summary && { trigger_summary }),
        ...(squad_id && { squad_id, is_leader_task: true }),
      }),
    )
  }),
]
