import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { IssueWorkflow, IssueWorkflowStep, WorkflowMappingPlan } from '@quorvel/core/api/endpoints/workflows.ts'
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { insert, type Writer } from '../engine/write.ts'
import { catalogOf } from '../families/statuses.ts'
import type { StoredIssue } from '../issues/issue.ts'
import { projects, type StoredProject } from '../projects/projects.ts'
import { takesWork } from '../runs/runs.ts'

export type StoredWorkflow = Omit<IssueWorkflow, 'owner_id' | 'project_ids'> &
  Stored & {
    workspace_id: string
    /** Only in the default workflow: the statuses without a column, and the user's order of the others. */
    left_out?: string[]
    column_order?: string[]
  }

export const workflows = records<StoredWorkflow>('issue_workflow', 'workflow')

const emptyStep = (status_key: string): IssueWorkflowStep => ({
  status_key,
  handler: { type: 'none' },
  instructions: '',
})

/** Projects use this workflow unless they have their own. */
export const createDefaultWorkflow = (by: Writer, workspaceId: string): StoredWorkflow =>
  insert<StoredWorkflow>(by, workflows, {
    workspace_id: workspaceId,
    name: 'Default',
    description: '',
    is_default: true,
    steps: [],
  })

/**
 * The default workflow has a column for every active status except those in `left_out`. Its stored steps only add
 * instructions and assignees.
 */
export function stepsOf(
  { store, workspace }: Pick<Call, 'store' | 'workspace'>,
  workflow: StoredWorkflow,
): IssueWorkflowStep[] {
  if (!workflow.is_default) return workflow.steps
  const { left_out: leftOut = [], column_order: order = [] } = workflow
  const keys = catalogOf(store, workspace.id).flatMap(({ key, archived_at }) => (archived_at ? [] : key))
  /** A status that was added after the order was saved stays behind its predecessor. */
  const placeOf = (key: string): number => {
    const at = order.indexOf(key)
    if (at >= 0) return at
    const before = keys[keys.indexOf(key) - 1]
    return before === undefined ? -1 : placeOf(before) + 0.01
  }
  return keys
    .filter((key) => !leftOut.includes(key))
    .toSorted((one, other) => placeOf(one) - placeOf(other))
    .map((key) => workflow.steps.find(({ status_key }) => status_key === key) ?? emptyStep(key))
}

export function showWorkflow(call: Pick<Call, 'store' | 'workspace'>, workflow: StoredWorkflow): IssueWorkflow {
  const all = projects.list(call.store, { workspaceId: call.workspace.id })
  return {
    ...workflow,
    owner_id: workflow.owner_id ?? '',
    steps: stepsOf(call, workflow),
    project_ids: workflow.is_default
      ? []
      : all.filter(({ workflow_id }) => workflow_id === workflow.id).map(({ id }) => id),
  }
}

export function workflowOf(
  { store, workspace }: Pick<Call, 'store' | 'workspace'>,
  workflowId: string | null | undefined,
): StoredWorkflow | undefined {
  const own = workflowId ? workflows.find(store, workflowId) : undefined
  return own ?? workflows.list(store, { workspaceId: workspace.id }).find(({ is_default }) => is_default)
}

export interface Handoff {
  workflow: StoredWorkflow
  step: IssueWorkflowStep
  to: ActorRef
}

type HandedIssue = Pick<StoredIssue, 'project_id' | 'creator_type' | 'creator_id'> &
  Partial<Pick<StoredIssue, 'assignee_type' | 'assignee_id'>>

function handlerOf(
  { handler }: IssueWorkflowStep,
  issue: HandedIssue,
  project: StoredProject | undefined,
): ActorRef | undefined {
  const named = (type: string | null | undefined, id: string | null | undefined) =>
    type && id ? { type: type as ActorRef['type'], id } : undefined
  if (handler.type === 'none') return undefined
  if (handler.type === 'creator') return named(issue.creator_type, issue.creator_id)
  if (handler.type === 'project_lead') return named(project?.lead_type, project?.lead_id)
  return named(handler.type, handler.id)
}

/** Returns who is assigned when an issue enters a column. Undefined if they already are, or can't take work any more. */
export function handoffInto(
  call: Call,
  issue: HandedIssue,
  status: string,
  projectId = issue.project_id,
): Handoff | undefined {
  const project = projectId ? projects.find(call.store, projectId) : undefined
  const workflow = workflowOf(call, project?.workflow_id)
  const step = workflow && stepsOf(call, workflow).find(({ status_key }) => status_key === status)
  const to = step && handlerOf(step, issue, project)
  return to && takesWork(call, to.type, to.id) && (to.type !== issue.assignee_type || to.id !== issue.assignee_id)
    ? { workflow, step, to }
    : undefined
}

/** Returns the instructions that an agent receives with an issue. Empty for members, who get none. */
export function briefOf(
  call: Pick<Call, 'store' | 'workspace'>,
  { step, workflow, to }: Pick<Handoff, 'step' | 'workflow'> & Partial<Pick<Handoff, 'to'>>,
): string {
  if (to?.type === 'member') return ''
  const catalog = catalogOf(call.store, call.workspace.id)
  const nameOf = (key: string) => catalog.find((status) => status.key === key)?.name ?? key
  const categoryOf = (key: string) => catalog.find((status) => status.key === key)?.category
  const steps = stepsOf(call, workflow)
  const isLast = ['done', 'closed'].includes(categoryOf(step.status_key) ?? '')
  const following = steps
    .slice(steps.findIndex(({ status_key }) => status_key === step.status_key) + 1)
    .find(({ status_key }) => status_key !== 'blocked' && categoryOf(status_key) !== 'closed')
  const next = step.next_status_key ?? (isLast ? undefined : following?.status_key)
  return [
    `This issue has reached “${nameOf(step.status_key)}” and is yours now.`,
    step.instructions,
    next && `When you are done, move it to “${nameOf(next)}”.`,
    step.back_status_key && `If it needs more work first, send it back to “${nameOf(step.back_status_key)}”.`,
  ]
    .filter(Boolean)
    .join('\n\n')
}

/** Returns the issues whose status is not among the given ones, and where they would be moved. */
export function planMapping(call: Call, projectIds: (string | null)[], keys: string[]): WorkflowMappingPlan {
  const { store, workspace } = call
  const catalog = catalogOf(store, workspace.id)
  const used = store.db.all<{ status_key: string; issue_count: number }>(
    `SELECT status AS status_key, count(*) AS issue_count FROM issues
     WHERE workspace_id = ? AND coalesce(project_id, '') IN (SELECT value FROM json_each(?)) GROUP BY status`,
    [workspace.id, JSON.stringify(projectIds.map((id) => id ?? ''))],
  )
  const categoryOf = (key: string) => catalog.find((status) => status.key === key)?.category
  return {
    required: used
      .filter(({ status_key }) => !keys.includes(status_key))
      .map((row) => ({
        ...row,
        suggested_status_key: keys.find((key) => categoryOf(key) === categoryOf(row.status_key)) ?? keys[0] ?? '',
      })),
    unchanged: used.filter(({ status_key }) => keys.includes(status_key)),
    total_issues: used.reduce((sum, { issue_count }) => sum + issue_count, 0),
  }
}
