import type { IssuePriority } from '../types/issue.ts'
import type { ProjectStatus } from '../types/project.ts'

/** The order in which menus, filters and boards list the statuses of projects. */
export const PROJECT_STATUS_ORDER = [
  'planned',
  'in_progress',
  'paused',
  'completed',
  'cancelled',
] as const satisfies ProjectStatus[]

/** Projects have the priorities of issues. */
export const PROJECT_PRIORITY_ORDER = ['urgent', 'high', 'medium', 'low', 'none'] as const satisfies IssuePriority[]
