import { ProjectRowActions, type ProjectRowActionsProps } from './project-row-actions.tsx'
import { useProjectRights } from './use-project-rights.ts'

export type ProjectMenuProps = Omit<ProjectRowActionsProps, 'pinned' | 'canDelete'>

/** A project's menu for places that know neither the person's pins nor their rights. */
export function ProjectMenu(props: ProjectMenuProps) {
  const { pinnedIds, mayDelete } = useProjectRights()
  const { project } = props
  return <ProjectRowActions {...props} pinned={pinnedIds.has(project.id)} canDelete={mayDelete(project)} />
}
