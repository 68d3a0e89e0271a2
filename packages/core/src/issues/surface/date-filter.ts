import { dateOnlyToLocalDate } from '../../lib/dates.ts'
import type { IssueDateFilter } from '../stores/view-state.ts'

export interface IssueDateParams {
  date_field?: IssueDateFilter['field']
  date_start?: string
  date_end?: string
}

/**
 * Converts a date range to API parameters. Both days are included, in any order and in the viewer's time zone. Returns
 * an empty object for an invalid range.
 */
export function issueDateFilterToApiParams(filter: IssueDateFilter | null | undefined): IssueDateParams {
  const days = [filter?.from, filter?.to].map(dateOnlyToLocalDate)
  if (!filter || !days.every((day) => day !== undefined)) return {}
  const [start, last] = days.toSorted((one, other) => one.getTime() - other.getTime()) as [Date, Date]
  // Adds a calendar day instead of 24 hours, because days with a clock change are longer or shorter.
  const end = new Date(last.getFullYear(), last.getMonth(), last.getDate() + 1)
  return { date_field: filter.field, date_start: start.toISOString(), date_end: end.toISOString() }
}
