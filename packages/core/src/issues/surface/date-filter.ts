import { dateOnlyToLocalDate } from '../../lib/dates.ts'
import type { IssueDateFilter } from '../stores/view-state.ts'

export interface IssueDateParams {
  date_field?: IssueDateFilter['field']
  date_start?: string
  date_end?: string
}

/** Both days lie inside the range, whichever is given first, as the viewer's own days. Empty for what is no range. */
export function issueDateFilterToApiParams(filter: IssueDateFilter | null | undefined): IssueDateParams {
  const days = [filter?.from, filter?.to].map(dateOnlyToLocalDate)
  if (!filter || !days.every((day) => day !== undefined)) return {}
  const [start, last] = days.toSorted((one, other) => one.getTime() - other.getTime()) as [Date, Date]
  // Not 24 hours later: a day can be longer or shorter where clocks change.
  const end = new Date(last.getFullYear(), last.getMonth(), last.getDate() + 1)
  return { date_field: filter.field, date_start: start.toISOString(), date_end: end.toISOString() }
}
