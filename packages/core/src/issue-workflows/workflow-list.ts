import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { api } from '../api/client.ts'
import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { projectListOptions } from '../projects/project-list.ts'
import type { Project } from '../types/project.ts'
import { issueWorkflowKeys } from './keys.ts'

const noWorkflows: IssueWorkflow[] = []
const workflowsOf = ({ workflows }: { workflows: IssueWorkflow[] }) => workflows

export const issueWorkflowListOptions = (ws: string) =>
  queryOptions({
    queryKey: issueWorkflowKeys.list(ws),
    queryFn: () => api.listIssueWorkflows(),
    select: workflowsOf,
    enabled: ws !== '',
  })

/**
 * Returns a function that fetches a workflow right before it is changed. A save replaces all of its columns, and a
 * colleague's latest change may not have arrived yet. Rejects if the workflow was deleted.
 */
export function useReadWorkflow(): (id: string) => Promise<IssueWorkflow> {
  const client = useQueryClient()
  const options = issueWorkflowListOptions(useWorkspaceId())
  return async (id) => {
    const workflow = (await client.fetchQuery({ ...options, staleTime: 0 })).workflows.find((one) => one.id === id)
    // Without a message, the caller shows its general error.
    if (!workflow) throw new Error('')
    return workflow
  }
}

const workflowsByName = (answer: { workflows: IssueWorkflow[] }) =>
  answer.workflows.toSorted((a, b) => a.name.localeCompare(b.name))

export function useIssueWorkflows(ws: string): { workflows: IssueWorkflow[]; isLoaded: boolean } {
  const { data } = useQuery({ ...issueWorkflowListOptions(ws), select: workflowsByName })
  return useMemo(() => ({ workflows: data ?? noWorkflows, isLoaded: data !== undefined }), [data])
}

/** The workflow for issues without a project, and for projects that haven't selected one. */
export const defaultWorkflow = (workflows: readonly IssueWorkflow[]): IssueWorkflow | null =>
  workflows.find(({ is_default }) => is_default) ?? null

/** The workflow of a project: the selected one if it is loaded, or else the default one. */
export function resolveProjectWorkflow(
  workflows: readonly IssueWorkflow[],
  project: Pick<Project, 'workflow_id'> | null | undefined,
): IssueWorkflow | null {
  if (!project) return null
  if (!project.workflow_id) return defaultWorkflow(workflows)
  return workflows.find(({ id }) => id === project.workflow_id) ?? null
}

export interface ProjectWithWorkflow {
  project: Project | null
  /** The workflow that the project has selected. Null while loading, and for a project with the default one. */
  workflow: IssueWorkflow | null
  defaultWorkflow: IssueWorkflow | null
}

export function useProjectWithWorkflow(ws: string, projectId: string | null | undefined): ProjectWithWorkflow {
  const { data: projects } = useQuery(projectListOptions(projectId ? ws : ''))
  const { workflows } = useIssueWorkflows(ws)
  return useMemo(() => {
    const project = (projectId && projects?.projects.find(({ id }) => id === projectId)) || null
    const followed = resolveProjectWorkflow(workflows, project)
    return {
      project,
      workflow: followed?.is_default ? null : followed,
      defaultWorkflow: defaultWorkflow(workflows),
    }
  }, [projectId, projects, workflows])
}

export const useProjectWorkflow = (ws: string, projectId: string | null | undefined): IssueWorkflow | null =>
  useProjectWithWorkflow(ws, projectId).workflow
