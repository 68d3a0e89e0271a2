import { addDaysDateOnly, dateOnlyToLocalDate, todayDateOnly } from '../lib/dates.ts'
import type { Project } from '../types/project.ts'

export type DueState = 'overdue' | 'soon'

const SOON_DAYS = 7

/** Whether a project's due date deserves a colour. That of settled work doesn't. */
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
