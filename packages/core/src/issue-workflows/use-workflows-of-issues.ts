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
  /** The one that the issue's project chose, whose columns may hand issues on. Null for the default workflow. */
  projectWorkflowOf: (issue: IssuePlace) => IssueWorkflow | null
  /** The one whose statuses the issue may take. */
  statusWorkflowOf: (issue: IssuePlace) => IssueWorkflow | null
}

const noProjects: Project[] = []

/** For whoever shows issues of many projects: one look-up for them all, which stays the same until a workflow or a project changes. */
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
