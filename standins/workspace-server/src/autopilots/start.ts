/*
 * Starts the work of an autopilot and records the attempt as a run. start asks obstacle first: a
 * hindrance yields a skipped run with its reason, otherwise the execution mode decides between
 * queueing a task directly and creating an issue. Webhook deliveries call start themselves, while
 * runAutopilots calls it for due triggers and then sets their next time.
 */
import { onBehalfOf } from '../engine/background.ts'
import type { Call } from '../engine/call.ts'
import type { Store } from '../engine/store.ts'
import { without } from '../engine/without.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { createIssue } from '../issues/edit.ts'
import { findIssue } from '../issues/issue.ts'
import { subscribe } from '../issues/notices.ts'
import { queueRun, workerOf } from '../runs/runs.ts'
import { ringDue } from '../schedules/alarms.ts'
import {
  autopilotNews,
  autopilotRuns,
  autopilots,
  nextStart,
  runsOf,
  showRun,
  type StoredAutopilot,
  type StoredAutopilotRun,
  triggers,
} from './autopilots.ts'

/**
 * The keys are stored as reason_code and the texts as failure_reason. obstacle's return type comes
 * from the keys, so a new reason needs an entry here.
 */
const obstacles = {
  target_unavailable: 'Its agent or squad is no longer there.',
  agent_runtime_required: 'Its agent has no runtime.',
  runtime_offline: 'The runtime of its agent is offline.',
  already_active: 'An earlier run is still going.',
}

/** Returns why an autopilot can't be started now, if so. */
function obstacle({ store }: Call, autopilot: StoredAutopilot): keyof typeof obstacles | undefined {
  // Each of the first three checks needs the result of the one before: worker, then its agent's
  // runtime, then the state of that runtime.
  const worker = workerOf({ store }, autopilot.assignee_type, autopilot.assignee_id)
  if (!worker) return 'target_unavailable'
  const runtimeId = agents.find(store, worker.agentId)?.runtime_id
  if (!runtimeId) return 'agent_runtime_required'
  if (runtimes.find(store, runtimeId)?.status === 'offline') return 'runtime_offline'
  // Asks showRun for the status, because start writes run.status once and doesn't update it when
  // the work ends.
  const isRunning = runsOf(store, autopilot).some((run) => showRun(store, run).status === 'running')
  return isRunning ? 'already_active' : undefined
}

/**
 * Returns a run even if nothing was started, so callers must look at its status. Doesn't examine
 * the autopilot's own status; receive does that beforehand.
 */
export function start(call: Call, autopilot: StoredAutopilot, source: string, payload?: unknown): StoredAutopilotRun {
  const { store } = call
  return store.commit(() => {
    const place = { workspace_id: autopilot.workspace_id, parent_id: autopilot.id, source }
    const run = { ...place, ...(payload !== undefined && { trigger_payload: payload }) }
    const news = () => autopilotNews(autopilot)
    const reason_code = obstacle(call, autopilot)
    if (reason_code) {
      const end = {
        status: 'skipped',
        reason_code,
        failure_reason: obstacles[reason_code],
        completed_at: store.now(),
      }
      return insert<StoredAutopilotRun>(call, autopilotRuns, { ...run, ...end }, news)
    }
    // Chosen before the insert, because the queued task must name the run, and the run in turn
    // stores the id of that task.
    const id = store.newId()
    const { title, description = '', assignee_type, assignee_id, project_id } = autopilot
    if (autopilot.execution_mode === 'run_only') {
      const worker = workerOf(call, assignee_type, assignee_id)
      // obstacle has already found a worker, so the fallback for agentId merely satisfies the
      // type.
      const { task } = queueRun(call, {
        agentId: worker?.agentId ?? '',
        source: 'autopilot',
        autopilot_run_id: id,
        trigger_summary: `${title}\n${description}`,
      })
      return insert<StoredAutopilotRun>(call, autopilotRuns, { id, ...run, status: 'running', task_id: task.id }, news)
    }
    // The first ten characters of an ISO time are its date, which tells the issues of different
    // days apart.
    const issue = createIssue(call, {
      title: `${title}, ${store.now().slice(0, 10)}`,
      description,
      status: 'todo',
      assignee_type,
      assignee_id,
      ...(project_id && { project_id }),
    })
    for (const { user_id } of autopilot.subscribers ?? [])
      subscribe(call, findIssue(call, issue.id), { type: 'member', id: user_id }, 'manual')
    // Creating the issue may have queued a task for the assignee. If there is none, the run is
    // stored without task_id.
    const task = store.db.get<{ id: string }>('SELECT id FROM tasks WHERE issue_id = ?', [issue.id])
    const made = { status: 'issue_created', issue_id: issue.id, ...(task && { task_id: task.id }) }
    return insert<StoredAutopilotRun>(call, autopilotRuns, { id, ...run, ...made }, news)
  })
}

export const runAutopilots = (store: Store): number | undefined =>
  ringDue(store, triggers, (trigger) => {
    const autopilot = autopilots.find(store, trigger.parent_id)
    const call = autopilot && onBehalfOf(store, autopilot.workspace_id, autopilot.owner_id)
    if (!autopilot || !call) return
    start(call, autopilot, 'schedule')
    const due_at = nextStart(store, trigger, autopilot)
    // The old due_at is removed first, since a trigger without a next start would otherwise keep a
    // time that has passed. A skipped run moves the trigger on in the same way.
    triggers.update(store, { ...without(trigger, 'due_at'), ...(due_at && { due_at }) }, trigger)
  })
