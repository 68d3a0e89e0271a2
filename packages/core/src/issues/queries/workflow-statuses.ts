import type { IssueWorkflow } from '../../api/endpoints/workflows.ts'
import { defaultWorkflow, resolveProjectWorkflow } from '../../issue-workflows/workflow-list.ts'
import type { Issue, IssueStatusCategory } from '../../types/issue.ts'
import type { Project } from '../../types/project.ts'

type IssuePlace = Pick<Issue, 'project_id'>
type ProjectWorkflow = Pick<Project, 'id' | 'workflow_id'>

/** The workflow that defines an issue's possible statuses: its project's, or the workspace's default one. */
export function issueStatusWorkflow(
  workflows: readonly IssueWorkflow[],
  projects: readonly ProjectWorkflow[],
  { project_id }: IssuePlace,
): IssueWorkflow | null {
  if (!project_id) return defaultWorkflow(workflows)
  return resolveProjectWorkflow(
    workflows,
    projects.find(({ id }) => id === project_id),
  )
}

/** The statuses that all of these issues can have. Null if there is no restriction. */
export function sharedWorkflowStatusKeys(
  workflows: readonly IssueWorkflow[],
  projects: readonly ProjectWorkflow[],
  issues: readonly IssuePlace[],
): Set<string> | null {
  const applicableWorkflows = new Set(issues.flatMap((issue) => issueStatusWorkflow(workflows, projects, issue) ?? []))
  const [first, ...others] = [...applicableWorkflows].map(
    ({ steps }) => new Set(steps.map(({ status_key }) => status_key)),
  )
  return first ? new Set([...first].filter((key) => others.every((keys) => keys.has(key)))) : null
}

/**
 * The status to which a step moves finished work, or an empty string. Agents are told to set this status.
 */
export function workflowNextStatus(
  { steps }: Pick<IssueWorkflow, 'steps'>,
  statusKey: string,
  categoryOf?: (statusKey: string) => IssueStatusCategory,
): string {
  const at = steps.findIndex(({ status_key }) => status_key === statusKey)
  const step = steps[at]
  if (!step) return ''
  if (step.next_status_key) return step.next_status_key
  const category = categoryOf?.(statusKey)
  if (category === 'done' || category === 'closed') return ''
  const next = steps
    .slice(at + 1)
    .find(({ status_key }) => status_key !== 'blocked' && categoryOf?.(status_key) !== 'closed')
  return next?.status_key ?? ''
}
