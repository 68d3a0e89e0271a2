import { ProjectRowActions, type ProjectRowActionsProps } from './project-row-actions.tsx'
import { useProjectRights } from './use-project-rights.ts'

export type ProjectMenuProps = Omit<ProjectRowActionsProps, 'pinned' | 'canDelete' | 'readOnly'>

/** The menu of a project, for callers that don't know whether it is pinned and what the person may do with it. */
export function ProjectMenu(props: ProjectMenuProps) {
  const { pinnedIds, mayDelete, isGuest } = useProjectRights()
  const { project } = props
  return (
    <ProjectRowActions
      {...props}
      pinned={pinnedIds.has(project.id)}
      canDelete={mayDelete(project)}
      readOnly={isGuest}
    />
  )
}
