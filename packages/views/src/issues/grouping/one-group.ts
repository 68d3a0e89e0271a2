import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { AssigneeGroup, ProjectGroup, StatusGroup } from './board-group.ts'
import { assigneeGroupId, projectGroupId, statusGroupId } from './group-ids.ts'
import type { GroupLabels } from './group-labels.ts'

type Labels = Pick<GroupLabels, 'noProject' | 'unavailable'>
type ProjectMap = ReadonlyMap<string, Project>

export const statusColumn = (status: string): StatusGroup => ({
  id: statusGroupId(status),
  title: status,
  status,
  createData: { status },
})

export function projectColumn(
  projectId: string | null,
  projects: ProjectMap,
  labels: Labels,
  totalCount?: number,
): ProjectGroup {
  const project = (projectId !== null && projects.get(projectId)) || null
  return {
    id: projectGroupId(projectId),
    title: projectId === null ? labels.noProject : (project?.title ?? labels.unavailable),
    projectId,
    project,
    createData: { project_id: projectId },
    ...(totalCount !== undefined && { totalCount }),
  }
}

export const assigneeColumn = (actor: ActorRef | null, title: string): AssigneeGroup => {
  const [type, id] = [actor?.type ?? null, actor?.id ?? null]
  return {
    id: assigneeGroupId(type, id),
    title,
    assigneeType: type,
    assigneeId: id,
    createData: { assignee_type: type, assignee_id: id },
  }
}

/**
 * Adds the column "no project" if it is missing. Users can then remove an issue's project by dragging, even if all loaded issues have a
 * project.
 */
export const withNoProjectColumn = (
  columns: readonly ProjectGroup[],
  projects: ProjectMap,
  labels: Labels,
): readonly ProjectGroup[] =>
  columns.length === 0 || columns.some(({ projectId }) => projectId === null)
    ? columns
    : [projectColumn(null, projects, labels, 0), ...columns]
