import type { IssueWorkflow, IssueWorkflowStep, WorkflowHandler } from '../api/endpoints/workflows.ts'
import { omit } from '../lib/omit.ts'
import type { ActorRef } from '../types/actor.ts'
import type { Project } from '../types/project.ts'

/** A workflow's column for a status. */
export const workflowStep = (
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): IssueWorkflowStep | undefined => workflow?.steps.find(({ status_key }) => status_key === statusKey)

/** Without a workflow of its own a project takes every status. */
export const workflowAllowsStatus = (
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): boolean => !workflow || workflowStep(workflow, statusKey) !== undefined

/** Whether an issue that enters the column goes to somebody else. */
export const stepHandsOff = (step: Pick<IssueWorkflowStep, 'handler'> | null | undefined): boolean =>
  step !== null && step !== undefined && step.handler.type !== 'none'

/** How many of a workflow's columns hand issues on. */
export const handoffStepCount = ({ steps }: Pick<IssueWorkflow, 'steps'>): number => steps.filter(stepHandsOff).length

/** Whether entering a status can hand an issue on at all. Finished and dropped work stays with whoever did it. */
export const statusAcceptsHandoff = (statusKey: string): boolean => statusKey !== 'done' && statusKey !== 'cancelled'

/**
 * Whether an issue that moves to a project may go to somebody else there. Where the project's workflow lacks its status, only the server
 * knows in which column it arrives.
 */
export function projectMoveMayHandOff(
  workflow: Pick<IssueWorkflow, 'steps'> | null | undefined,
  statusKey: string,
): boolean {
  if (!workflow || !statusAcceptsHandoff(statusKey)) return false
  const step = workflowStep(workflow, statusKey)
  return step ? stepHandsOff(step) : workflow.steps.some(stepHandsOff)
}

/** Whom a column hands issues to, where that can be said before there is an issue. */
export function stepHandlerActor(
  step: Pick<IssueWorkflowStep, 'handler'> | null | undefined,
  project: Pick<Project, 'lead_type' | 'lead_id'> | null | undefined,
): ActorRef | null {
  const { type, id } = step?.handler ?? { type: 'none' }
  if (type === 'project_lead')
    return project?.lead_type && project.lead_id ? { type: project.lead_type, id: project.lead_id } : null
  return type !== 'none' && type !== 'creator' && id ? { type, id } : null
}

/** What is kept of a column. Only agents and squads read what the rest says. */
export function savedHandoff(step: IssueWorkflowStep): IssueWorkflowStep {
  if (modeOf(step.handler) === 'agent') return step
  return { ...omit(step, ['next_status_key', 'back_status_key']), instructions: '' }
}

/** Whether there is nothing to save. */
export const sameStep = (a: IssueWorkflowStep, b: IssueWorkflowStep): boolean =>
  a.handler.type === b.handler.type &&
  (a.handler.id ?? '') === (b.handler.id ?? '') &&
  a.instructions === b.instructions &&
  (a.next_status_key ?? '') === (b.next_status_key ?? '') &&
  (a.back_status_key ?? '') === (b.back_status_key ?? '')

/** How the form for a handoff asks for its handler. */
export function modeOf({ type }: Pick<WorkflowHandler, 'type'>): 'agent' | 'member' | 'none' {
  if (type === 'agent' || type === 'squad') return 'agent'
  return type === 'member' || type === 'project_lead' ? 'member' : 'none'
}

/** Stands for no choice in the form's lists of statuses. */
export const NOT_SET = '__not_set__'

/**
 * Given for the values "from" and "to" of a sentence, which is then cut at them to put people in their places. The invisible signs
 * around them can't stand in a translation.
 */
export const FROM = '\u2063from\u2063'
export const TO = '\u2063to\u2063'
