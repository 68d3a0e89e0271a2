import { addDaysDateOnly, dateOnlyToLocalDate, todayDateOnly } from '../lib/dates.ts'
import type { Project } from '../types/project.ts'

export type DueState = 'overdue' | 'soon'

const SOON_DAYS = 7

/** How urgent a project's due date is. Completed and cancelled projects have no urgency. */
export function projectDueState({
  due_date: due,
  status,
  archived_at: archivedAt,
}: Pick<Project, 'due_date' | 'status' | 'archived_at'>): DueState | undefined {
  if (!due || !dateOnlyToLocalDate(due) || archivedAt || status === 'completed' || status === 'cancelled')
    return undefined
  if (due < todayDateOnly()) return 'overdue'
  return due <= addDaysDateOnly(SOON_DAYS) ? 'soon' : undefined
}
