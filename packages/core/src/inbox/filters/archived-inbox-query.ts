import { toDateOnly } from '../../lib/dates.ts'
import { effectiveNegated, type InboxFilters } from './inbox-filters.ts'

/** The number of days that each option covers, including today. */
const RECEIVED_DAYS = { today: 1, last_7_days: 7, last_30_days: 30 }

/**
 * The time after which notifications must have arrived to match the filter. It is always the start of a day in the
 * viewer's time zone, because it is part of the cache key, which would otherwise change on every render.
 */
export function inboxReceivedAfter(received: NonNullable<InboxFilters['received']>, now: Date): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - RECEIVED_DAYS[received] + 1)
}

/** The archive's filter parameters in a fixed order, used for the request and its cache key. */
export function archivedInboxQuery(filters: InboxFilters, now = new Date()): Record<string, string> {
  const { types, actors, statuses, priorities, projects, assignees, labels, dueDates, received, unreadOnly } = filters
  const joined = (values: readonly string[]) => values.toSorted().join(',')
  const parameters = {
    types: joined(types),
    actors: joined(actors),
    statuses: joined(statuses),
    priorities: joined(priorities),
    projects: joined(projects),
    assignees: joined(assignees),
    labels: joined(labels),
    due_dates: joined(dueDates),
    negated: joined(effectiveNegated(filters)),
    today: dueDates.length > 0 ? toDateOnly(now) : '',
    received_after: received ? inboxReceivedAfter(received, now).toISOString() : '',
    unread_only: unreadOnly ? 'true' : '',
  }
  return Object.fromEntries(Object.entries(parameters).filter(([, value]) => value !== ''))
}
