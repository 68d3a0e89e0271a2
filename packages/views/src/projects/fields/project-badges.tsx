import { cn } from '@quorvel/core/lib/cn.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { PriorityIcon } from '../../issues/glyphs/priority-icon.tsx'
import { useProjectPriorityLabels } from '../components/project-priority-config.ts'
import { projectStatusColors, useProjectStatusLabels } from '../components/project-status-config.ts'
import { ProjectPriorityLabel, ProjectPriorityMenu, ProjectStatusMenu } from './project-value-menus.tsx'

/** A change of the fields that can be edited in rows, cards and panels. */
export type ProjectPatch = Partial<
  Pick<
    Project,
    'title' | 'description' | 'icon' | 'status' | 'priority' | 'lead_type' | 'lead_id' | 'start_date' | 'due_date'
  >
>

interface ProjectBadgeProps {
  project: Project
  /** Saves the change. The badge doesn't send any requests itself. */
  handleUpdate: (patch: ProjectPatch) => void
  /** The edge of the badge at which its menu is aligned. */
  align?: 'start' | 'end'
}

export function ProjectStatusBadge({ project, handleUpdate, align = 'end' }: ProjectBadgeProps) {
  const labels = useProjectStatusLabels()
  const { badgeBg, badgeText } = projectStatusColors(project.status)
  return (
    <ProjectStatusMenu
      value={project.status}
      onChange={(status) => handleUpdate({ status })}
      align={align}
      triggerRender={
        <button
          type="button"
          className={cn(
            'inline-flex h-5 max-w-full items-center rounded-full px-2 text-caption whitespace-nowrap hover:inset-ring hover:inset-ring-input',
            badgeBg,
            badgeText,
          )}
        >
          <span className="truncate">{labels[project.status] ?? project.status}</span>
        </button>
      }
    />
  )
}

interface ProjectPriorityBadgeProps extends ProjectBadgeProps {
  iconOnly?: boolean
}

export function ProjectPriorityBadge({
  project,
  handleUpdate,
  align = 'end',
  iconOnly = false,
}: ProjectPriorityBadgeProps) {
  const labels = useProjectPriorityLabels()
  const priority = project.priority ?? 'none'
  const label = labels[priority] ?? priority
  return (
    <ProjectPriorityMenu
      value={priority}
      onChange={(next) => handleUpdate({ priority: next })}
      align={align}
      triggerRender={
        <button
          type="button"
          {...(iconOnly && { 'aria-label': label, title: label })}
          className="-mx-1 inline-flex h-6 max-w-full items-center rounded-sm px-1 hover:bg-accent"
        >
          {iconOnly ? <PriorityIcon priority={priority} /> : <ProjectPriorityLabel priority={priority} />}
        </button>
      }
    />
  )
}
