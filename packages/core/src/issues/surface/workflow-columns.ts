import type { IssueWorkflow } from '../../api/endpoints/workflows.ts'
import { useProjectWorkflow } from '../../issue-workflows/workflow-list.ts'

/**
 * The workflow that determines a project's columns. Null if the user has filtered by status, because the selected
 * statuses are then shown.
 */
export function useColumnWorkflow(
  ws: string,
  projectId: string | undefined,
  hasChosenStatuses: boolean,
): { workflow: IssueWorkflow | null } {
  const workflow = useProjectWorkflow(ws, projectId)
  return { workflow: hasChosenStatuses ? null : workflow }
}

/** Sorts statuses by the workflow's steps. A status without a step keeps its column only while it has issues. */
export function workflowColumns(
  statuses: readonly string[],
  workflow: Pick<IssueWorkflow, 'steps'> | null,
  hasIssues: (status: string) => boolean = () => false,
): readonly string[] {
  if (!workflow) return statuses
  const steps = workflow.steps.map(({ status_key }) => status_key)
  const isStep = (status: string) => steps.includes(status)
  return [
    ...steps.filter((status) => statuses.includes(status)),
    ...statuses.filter((status) => !isStep(status) && hasIssues(status)),
  ]
}
