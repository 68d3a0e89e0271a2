import { toDateOnly } from '../../lib/dates.ts'
import type { InboxItem } from '../../types/inbox.ts'
import type { InboxFilterFacts } from './filter-inbox-items.ts'
import type { InboxListDimension, InboxFilters } from './inbox-filters.ts'
import { groupInboxRows } from './inbox-rows.ts'
import { agentMatches, compile, dimensionValues, passes } from './match-inbox.ts'

type Counts = Map<string, number>

export interface InboxFacetCounts {
  types: Counts
  actors: Counts
  statuses: Counts
  priorities: Counts
  projects: Counts
  assignees: Counts
  labels: Counts
  unread: number
}

const COUNTED_OF_ISSUE = {
  status: 'statuses',
  priority: 'priorities',
  project: 'projects',
  assignee: 'assignees',
  label: 'labels',
} as const satisfies Partial<Record<InboxListDimension, keyof InboxFacetCounts>>
const COUNTED_OF_NOTIFICATION = { type: 'types', actor: 'actors' } as const

const entriesOf = <T extends object>(record: T) => Object.entries(record) as [keyof T, T[keyof T]][]

/**
 * The number of rows for each filter value, if it were the only one selected in its dimension and all other filters
 * stayed.
 */
export function inboxFacetCounts(
  items: readonly InboxItem[],
  filters: InboxFilters,
  { activeIssueIds = new Set(), now = new Date() }: Pick<InboxFilterFacts, 'activeIssueIds' | 'now'> = {},
): InboxFacetCounts {
  const today = toDateOnly(now)
  const { notification, issue } = compile(filters, now)
  const isReadAsAsked = ({ read }: InboxItem) => !filters.unreadOnly || !read
  const counts: InboxFacetCounts = {
    types: new Map(),
    actors: new Map(),
    statuses: new Map(),
    priorities: new Map(),
    projects: new Map(),
    assignees: new Map(),
    labels: new Map(),
    unread: 0,
  }
  const add = (count: Counts, value: string) => count.set(value, (count.get(value) ?? 0) + 1)

  for (const group of groupInboxRows(items)) {
    const newest = group[0]!
    if (!agentMatches(filters, newest, activeIssueIds)) continue
    const isIssueAsked = passes(issue, newest)
    const row = group.find((item) => passes(notification, item))
    if (row) {
      for (const [dimension, field] of entriesOf(COUNTED_OF_ISSUE))
        if (isReadAsAsked(row) && passes(issue, row, dimension))
          for (const value of dimensionValues(row, dimension, today) ?? []) add(counts[field], value)
      if (isIssueAsked && !row.read) counts.unread += 1
    }
    if (!isIssueAsked) continue
    for (const [dimension, field] of entriesOf(COUNTED_OF_NOTIFICATION)) {
      // Only the newest notification with a value counts, because the row would show that one.
      const decided = new Set<string>()
      for (const item of group.filter((candidate) => passes(notification, candidate, dimension)))
        for (const value of dimensionValues(item, dimension, today) ?? []) {
          if (!decided.has(value) && isReadAsAsked(item)) add(counts[field], value)
          decided.add(value)
        }
    }
  }
  return counts
}
