/*
 * Builds palette options from the workspace's projects, for pages on which a project is chosen;
 * the prefix keeps the values of different uses apart.
 */
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { selectableProjects } from '@quorvel/core/projects/project-rules.ts'
import { useQuery } from '@tanstack/react-query'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import type { PaletteOption } from './option-list.tsx'

/** Returns the projects that can be selected. Omits cancelled ones, except the current project. */
export function useProjectOptions(
  currentId: string | null | undefined,
  prefix: string,
  onPick: (projectId: string) => void,
): PaletteOption[] {
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  // Gives an empty list until the projects have loaded. If the current project is "p1" and
  // cancelled, it stays and gets the check mark, while other cancelled projects are dropped.
  return selectableProjects(data?.projects ?? [], currentId)
    .filter(({ id, status }) => status !== 'cancelled' || id === currentId)
    .map((project) => ({
      value: `${prefix}:${project.id}`,
      label: project.title,
      icon: <ProjectIcon project={project} />,
      isCurrent: project.id === currentId,
      onPick: () => onPick(project.id),
    }))
}
