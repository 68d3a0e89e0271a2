import type { InboxDimension, InboxFilters } from '../../types/inbox.ts'
import { onlySet } from './shapes.ts'

/** How many days back each choice reaches, today included. */
const receivedDays = { today: 1, last_7_days: 7, last_30_days: 30 }

const listOfDimension: Partial<Record<InboxDimension, keyof InboxFilters>> = {
  type: 'types',
  actor: 'actors',
  status: 'statuses',
  priority: 'priorities',
  project: 'projects',
  assignee: 'assignees',
  label: 'labels',
  dueDate: 'dueDates',
}

/**
 * The archive's filter parameters, in a fixed order: the request and its cache key are both built from them. They change
 * only at midnight, or each look would be another cache entry.
 */
export function archivedInboxQuery(filters: InboxFilters, now = new Date()): Record<string, string> {
  const startOfDay = (daysAgo: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo)
  const joined = (values: readonly string[]) => values.toSorted().join(',')
  const hasValues = (dimension: InboxDimension) => {
    const list = listOfDimension[dimension]
    return list !== undefined && (filters[list] as string[]).length > 0
  }
  return onlySet({
    types: joined(filters.types),
    actors: joined(filters.actors),
    statuses: joined(filters.statuses),
    priorities: joined(filters.priorities),
    projects: joined(filters.projects),
    assignees: joined(filters.assignees),
    labels: joined(filters.labels),
    due_dates: joined(filters.dueDates),
    negated: joined(filters.negated.filter(hasValues)),
    today: filters.dueDates.length > 0 && localDay(now),
    received_after: filters.received && startOfDay(receivedDays[filters.received] - 1).toISOString(),
    unread_only: filters.unreadOnly && 'true',
  }) as Record<string, string>
}

const localDay = (time: Date) =>
  [time.getFullYear(), time.getMonth() + 1, time.getDate()].map((part) => String(part).padStart(2, '0')).join('-')
