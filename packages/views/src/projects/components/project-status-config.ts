import { useT } from '@quorvel/core/lib/use-t.ts'
import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import type { ProjectStatus } from '@quorvel/core/types/project.ts'
import { useMemo } from 'react'

export interface ProjectStatusColors {
  /** The background and text colour of the badge. */
  badgeBg: string
  badgeText: string
  /** The colour of the dot before a label. */
  dotColor: string
  /** The text colour of a label without a badge. */
  textColor: string
}

const quiet = { badgeBg: 'bg-muted', badgeText: 'text-muted-foreground', textColor: 'text-muted-foreground' }

/** The colours for each status. Only projects in progress are coloured, and all others are grey. */
export const PROJECT_STATUS_CONFIG: Record<ProjectStatus, ProjectStatusColors> = {
  planned: { ...quiet, dotColor: 'bg-status-todo' },
  in_progress: {
    badgeBg: 'bg-status-in-progress/12',
    badgeText: 'text-foreground',
    dotColor: 'bg-status-in-progress',
    textColor: 'text-foreground',
  },
  paused: { ...quiet, dotColor: 'bg-status-backlog' },
  completed: { ...quiet, dotColor: 'bg-status-done' },
  cancelled: { ...quiet, dotColor: 'bg-status-cancelled' },
}

/** Accepts unknown statuses, which a newer server can send. */
export const projectStatusColors = (status: string): ProjectStatusColors =>
  Object.hasOwn(PROJECT_STATUS_CONFIG, status)
    ? PROJECT_STATUS_CONFIG[status as ProjectStatus]
    : { ...quiet, dotColor: 'bg-muted-foreground' }

/** Returns the labels by status. If one is missing, show the status's key. */
export function useProjectStatusLabels(): Readonly<Record<string, string>> {
  const { t } = useT('projects')
  return useMemo(
    () => Object.fromEntries(PROJECT_STATUS_ORDER.map((status) => [status, t(($) => $.status[status])])),
    [t],
  )
}
