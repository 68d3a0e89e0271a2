/*
 * Ties changes of an issue's status and assignee to the runs of agents. findHandoff reads the held
 * issue and the patch to find a new assignee, describeHandoff turns the result into flat fields,
 * and startOrStopRuns compares the issue before and after the change to cancel or queue runs. New
 * runs go through startRun, so the check in canStart applies to both sources.
 */
import type { Call } from '../engine/call.ts'
import { queueRun, workerOf } from '../runs/runs.ts'
import { cancelRuns } from '../runs/task.ts'
import { ringSystemRules } from '../wakeups/system-rules.ts'
import { briefOf, type Handoff, handoffInto } from '../workflows/workflows.ts'
import type { StoredIssue } from './issue.ts'
import type { Input } from './read-issue.ts'
import { isFinished } from './show.ts'

export const canStart = (issue: Pick<StoredIssue, 'status' | 'status_category'>): boolean =>
  issue.status !== 'backlog' && !isFinished(issue)

/**
 * Does nothing if the issue is in the backlog or finished, or if workerOf finds no worker for the
 * assignee. If the worker comes with a squad, the run is marked as a leader task of that squad.
 */
export function startRun(call: Call, issue: StoredIssue, source: 'assignment' | 'status', brief?: string) {
  const worker = canStart(issue) && workerOf(call, issue.assignee_type, issue.assignee_id)
  if (worker)
    queueRun(call, {
      agentId: worker.agentId,
      issue,
      source,
      ...(brief && { trigger_summary: brief }),
      ...(worker.squadId && { squad_id: worker.squadId, is_leader_task: true }),
    })
}

/**
 * Returns who gets the issue when its status changes. An assignee in the same request takes precedence over that
 * of the column.
 */
export function findHandoff(
  call: Call,
  held: StoredIssue,
  patch: Partial<StoredIssue>,
  input: Input,
): Handoff | undefined {
  const entersColumn = patch.status !== undefined && patch.status !== held.status
  const entersProject = input['enter_workflow_step'] === true && patch.project_id !== undefined
  // The key alone decides, so a patch with assignee_id set to null also prevents a handoff.
  if ((!entersColumn && !entersProject) || 'assignee_id' in patch || input['keeps_assignee'] === true) return undefined
  return handoffInto(call, held, patch.status ?? held.status, patch.project_id)
}

export const describeHandoff = (call: Call, handoff: Handoff, input: Input) => ({
  handoff_to_type: handoff.to.type,
  handoff_to_id: handoff.to.id,
  handoff_note: briefOf(call, handoff),
  handoff_run: String(handoff.to.type !== 'member' && input['suppress_run'] !== true),
})

export function startOrStopRuns(call: Call, next: StoredIssue, held: StoredIssue, input: Input, handoff?: Handoff) {
  const isReassigned = next.assignee_id !== held.assignee_id
  const previous = isReassigned && workerOf(call, held.assignee_type, held.assignee_id)
  if (previous && input['stop_previous_assignee_runs'] === true)
    cancelRuns(call, { agentId: previous.agentId, issueId: next.id })
  // Comes after the cancellation, so a request with suppress_run can still stop the previous
  // assignee's runs. It rings no system rules and starts nothing.
  if (input['suppress_run'] === true) return
  // Rings only on the step into a finished status, not when a finished issue is edited or moves to
  // another finished status.
  if (isFinished(next) && !isFinished(held)) ringSystemRules(call, next)
  if (isReassigned) startRun(call, next, 'assignment', handoff && briefOf(call, handoff))
  // Reopening a finished issue starts no agent, because the application only asks for confirmation if an issue leaves the backlog.
  else if (held.status === 'backlog') startRun(call, next, 'status')
}
