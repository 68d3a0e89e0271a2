/*
 * Resolves the project ids of a workflow against the project list of the workspace and joins the
 * titles into one translated label. Until that list has loaded, there are no others and the label
 * has no names.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { useT } from '../lib/use-t.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { projectListOptions } from '../projects/project-list.ts'
import type { Project } from '../types/project.ts'

const NAMED_PROJECTS = 3

/** The other projects that use a workflow, to warn people before they change it. */
export function useWorkflowSharing(
  { project_ids: projectIds }: Pick<IssueWorkflow, 'project_ids'>,
  projectId: string | null | undefined,
): { others: Project[]; label: string } {
  const { t } = useT('issues')
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  return useMemo(() => {
    // An id without a loaded project becomes an empty array, which flatMap removes.
    const others = projectIds
      .filter((id) => id !== projectId)
      .flatMap((id) => data?.projects.find((project) => project.id === id) ?? [])
    const names = others
      .slice(0, NAMED_PROJECTS)
      .map(({ title }) => title)
      .join(t(($) => $.workflows.list_separator))
    const isShort = others.length <= NAMED_PROJECTS
    // With five others, the label gets three names and a count of 5, the total.
    return {
      others,
      label: isShort ? names : t(($) => $.workflows.handoff.scope_more, { names, count: others.length }),
    }
  }, [data, projectIds, projectId, t])
}
