import { ProjectRowActions, type ProjectRowActionsProps } from './project-row-actions.tsx'
import { useProjectRights } from './use-project-rights.ts'

export type ProjectMenuProps = Omit<ProjectRowActionsProps, 'pinned' | 'canDelete'>

/** The menu of a project. Looks up whether the project is pinned and may be deleted, for callers that don't know it. */
export function ProjectMenu(props: ProjectMenuProps) {
  const { pinnedIds, mayDelete } = useProjectRights()
  const { project } = props
  return <ProjectRowActions {...props} pinned={pinnedIds.has(project.id)} canDelete={mayDelete(project)} />
}
