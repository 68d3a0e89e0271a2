import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { issueStatusWorkflow } from '../issues/queries/workflow-statuses.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { projectListOptions } from '../projects/project-list.ts'
import type { Issue } from '../types/issue.ts'
import type { Project } from '../types/project.ts'
import { resolveProjectWorkflow, useIssueWorkflows } from './workflow-list.ts'

type IssuePlace = Pick<Issue, 'project_id'>

export interface WorkflowsOfIssues {
  projectOf: (projectId: string | null | undefined) => Project | null
  /**
   * The workflow that the issue's project has selected, whose columns may have handoffs. Null for the default workflow.
   */
  projectWorkflowOf: (issue: IssuePlace) => IssueWorkflow | null
  /** The workflow that defines the issue's possible statuses. */
  statusWorkflowOf: (issue: IssuePlace) => IssueWorkflow | null
}

const noProjects: Project[] = []

/**
 * Workflow lookups for lists with issues of many projects. The result keeps its identity until a workflow or project
 * changes.
 */
export function useWorkflowsOfIssues(): WorkflowsOfIssues {
  const ws = useWorkspaceId()
  const { workflows } = useIssueWorkflows(ws)
  const projects = useQuery(projectListOptions(ws)).data?.projects ?? noProjects
  return useMemo(() => {
    const projectOf: WorkflowsOfIssues['projectOf'] = (projectId) =>
      (projectId && projects.find(({ id }) => id === projectId)) || null
    return {
      projectOf,
      projectWorkflowOf({ project_id: projectId }) {
        const workflow = resolveProjectWorkflow(workflows, projectOf(projectId))
        return workflow?.is_default ? null : workflow
      },
      statusWorkflowOf: (issue) => issueStatusWorkflow(workflows, projects, issue),
    }
  }, [workflows, projects])
}
