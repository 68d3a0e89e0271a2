import type { IssuePriority } from '../types/issue.ts'
import type { ProjectStatus } from '../types/project.ts'

/** The order of project statuses in menus, filters and boards. */
export const PROJECT_STATUS_ORDER = [
  'planned',
  'in_progress',
  'paused',
  'completed',
  'cancelled',
] as const satisfies ProjectStatus[]

/** The order in which projects are sorted by priority. */
export const PROJECT_PRIORITY_ORDER = ['urgent', 'high', 'medium', 'low', 'none'] as const satisfies IssuePriority[]
