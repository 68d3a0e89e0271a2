import type { ProjectStatus } from '@quorvel/core/types/project.ts'

/** How a project's status looks. */
export const PROJECT_STATUS_CONFIG: Record<ProjectStatus, { dotColor: string }> = {
  planned: { dotColor: 'bg-status-todo' },
  in_progress: { dotColor: 'bg-status-in-progress' },
  paused: { dotColor: 'bg-status-backlog' },
  completed: { dotColor: 'bg-status-done' },
  cancelled: { dotColor: 'bg-status-cancelled' },
}
