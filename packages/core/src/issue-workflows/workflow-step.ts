import type { IssueWorkflow, IssueWorkflowStep, StepHandler } from '../api/endpoints/workflows.ts'
import { omit } from '../lib/omit.ts'
import type { ActorRef } from '../types/actor.ts'
import type { Project } from '../types/project.ts'

/** The column of a workflow with the given status. */
export const workflowStep = (
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): IssueWorkflowStep | undefined => workflow?.steps.find(({ status_key }) => status_key === statusKey)

/** Whether an issue can have the status. Without a workflow, every status is allowed. */
export const workflowAllowsStatus = (
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): boolean => !workflow || workflowStep(workflow, statusKey) !== undefined

/** Whether the column assigns issues to somebody else. */
export const stepHandsOff = (step: Pick<IssueWorkflowStep, 'handler'> | null | undefined): boolean =>
  step !== null && step !== undefined && step.handler.type !== 'none'

/** The number of columns with a handoff. */
export const handoffStepCount = ({ steps }: Pick<IssueWorkflow, 'steps'>): number => steps.filter(stepHandsOff).length

/** Whether a column with this status can have a handoff. Completed and cancelled issues keep their assignee. */
export const statusAcceptsHandoff = (statusKey: string): boolean => statusKey !== 'done' && statusKey !== 'cancelled'

/**
 * Whether moving an issue to the project may reassign it. If the project's workflow lacks the issue's status, only the
 * server knows the new column.
 */
export function projectMoveMayHandOff(
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): boolean {
  if (!workflow || !statusAcceptsHandoff(statusKey)) return false
  const step = workflowStep(workflow, statusKey)
  return step ? stepHandsOff(step) : workflow.steps.some(stepHandsOff)
}

/** The assignee of a column, if it doesn't depend on the issue. */
export function stepHandlerActor(
  step: Pick<IssueWorkflowStep, 'handler'> | null | undefined,
  project: Pick<Project, 'lead_type' | 'lead_id'> | null | undefined,
): ActorRef | null {
  const { type, id } = step?.handler ?? { type: 'none' }
  if (type === 'project_lead')
    return project?.lead_type && project.lead_id ? { type: project.lead_type, id: project.lead_id } : null
  return type !== 'none' && type !== 'creator' && id ? { type, id } : null
}

/** The fields of a column that are saved. The others only apply to agents and squads. */
export function savedHandoff(step: IssueWorkflowStep): IssueWorkflowStep {
  if (modeOf(step.handler) === 'agent') return step
  return { ...omit(step, ['next_status_key', 'back_status_key']), instructions: '' }
}

export const MAX_INSTRUCTIONS_LENGTH = 8000
/** Whether the instructions that would be saved are too long. The server refuses them. */
export const hasLongInstructions = (step: IssueWorkflowStep): boolean =>
  savedHandoff(step).instructions.length > MAX_INSTRUCTIONS_LENGTH

/** Whether the two columns are saved identically. */
export const sameStep = (a: IssueWorkflowStep, b: IssueWorkflowStep): boolean =>
  a.handler.type === b.handler.type &&
  (a.handler.id ?? '') === (b.handler.id ?? '') &&
  a.instructions === b.instructions &&
  (a.next_status_key ?? '') === (b.next_status_key ?? '') &&
  (a.back_status_key ?? '') === (b.back_status_key ?? '')

/** Groups the types of handlers like the form does: squads with agents, and the project lead with members. */
export function modeOf({ type }: Pick<StepHandler, 'type'>): 'agent' | 'member' | 'none' {
  if (type === 'agent' || type === 'squad') return 'agent'
  return type === 'member' || type === 'project_lead' ? 'member' : 'none'
}

/** The value for "not selected" in the form's status lists. */
export const NOT_SET = '__not_set__'

/**
 * Placeholders for the values "from" and "to" of a translated sentence, which is then split at them to insert
 * components. The invisible characters can't occur in a translation.
 */
export const FROM = '\u2063from\u2063'
export const TO = '\u2063to\u2063'
