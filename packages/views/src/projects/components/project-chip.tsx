import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { projectDetailOptions, projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { CHIP_CLASS } from '../../issues/chips/chip-class.ts'
import { ProjectIcon } from './project-icon.tsx'

/** Returns a project by its id. Sends a request only if the workspace's project list doesn't contain the project. */
export function useChipProject(projectId: string): Project | undefined {
  const ws = useWorkspaceId()
  const { data: list, isPending } = useQuery(projectListOptions(ws))
  const listed = list?.projects.find(({ id }) => id === projectId)
  const read = useQuery({
    ...projectDetailOptions(ws, projectId),
    enabled: ws !== '' && projectId !== '' && !isPending && !listed,
  })
  return listed ?? visibleRecord(read)
}

export interface ProjectChipProps {
  projectId: string
  /** The text to show while the project loads, and if it no longer exists. */
  fallbackLabel?: string
  className?: string
}

/** Shows a project as a chip in a text. */
export function ProjectChip({ projectId, fallbackLabel, className }: ProjectChipProps) {
  const { t } = useT('issues')
  const project = useChipProject(projectId)
  return (
    <span className={cn(CHIP_CLASS, className)}>
      <ProjectIcon project={project} size="md" className="-ml-0.5" />
      <span className={cn('truncate leading-4', !project && 'text-muted-foreground')}>
        {project?.title ?? (fallbackLabel || t(($) => $.chip.fallback_label))}
      </span>
    </span>
  )
}
