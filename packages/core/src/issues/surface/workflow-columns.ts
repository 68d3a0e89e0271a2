import type { IssueWorkflow } from '../../api/endpoints/workflows.ts'
import { useProjectWorkflow } from '../../issue-workflows/workflow-list.ts'

/** The workflow that arranges a project's columns. Whoever has chosen statuses sees those, whatever the workflow says. */
export function useColumnWorkflow(
  ws: string,
  projectId: string | undefined,
  hasChosenStatuses: boolean,
): { workflow: IssueWorkflow | null } {
  const workflow = useProjectWorkflow(ws, projectId)
  return { workflow: hasChosenStatuses ? null : workflow }
}

/** In the order of the workflow's steps. A status that it has no step for keeps its column only while issues stand in it. */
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
