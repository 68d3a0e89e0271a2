/*
 * Filters, pages and counts archived notifications that are already in memory. The table of
 * dimensions says which values an item has for each query parameter, and `matching` applies it for
 * both exported functions. Both group notifications into rows, one per issue, while a notification
 * without an issue forms its own row. The order of the given items is kept, so they must arrive
 * newest first.
 */
import { inboxTypeGroup } from '@quorvel/core/inbox/filters/notification-types.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'

const dayAfter = (day: string, count: number) =>
  new Date(Date.parse(`${day}T00:00:00Z`) + count * 86_400_000).toISOString().slice(0, 10)

function dueBuckets(due: string | null | undefined, today: string): string[] {
  if (!due) return ['none']
  // Counts back to Monday, since `getUTCDay` starts at 0 on Sunday. Wednesday is 3, and (3 + 6) %
  // 7 goes back 2 days; Sunday goes back 6.
  const monday = dayAfter(today, -((new Date(`${today}T00:00:00Z`).getUTCDay() + 6) % 7))
  const within = (start: string, days: number) => due >= start && due < dayAfter(start, days)
  // The buckets overlap: on a Wednesday, an issue due that Monday is both "overdue" and
  // "this_week".
  return [
    ...(due < today ? ['overdue'] : []),
    ...(due === today ? ['today'] : []),
    ...(within(monday, 7) ? ['this_week'] : []),
    ...(within(today, 7) ? ['next_7_days'] : []),
  ]
}

/** The filters of the archive: the query parameter, its name in `negate`, and the item's values for it. */
const dimensions: { key: string; name: string; values: (item: InboxItem, today: string) => string[] }[] = [
  { key: 'types', name: 'type', values: ({ type }) => [inboxTypeGroup(type)] },
  { key: 'actors', name: 'actor', values: ({ actor_type, actor_id }) => [`${actor_type}:${actor_id}`] },
  { key: 'statuses', name: 'status', values: ({ issue_status }) => (issue_status ? [issue_status] : []) },
  { key: 'priorities', name: 'priority', values: ({ issue_priority }) => (issue_priority ? [issue_priority] : []) },
  { key: 'projects', name: 'project', values: ({ issue_project_id }) => [issue_project_id ?? 'none'] },
  {
    key: 'assignees',
    name: 'assignee',
    values: ({ issue_assignee_type: type, issue_assignee_id: id }) => [id ? `${type}:${id}` : 'none'],
  },
  { key: 'labels', name: 'label', values: ({ issue_label_ids }) => issue_label_ids ?? [] },
  { key: 'due_dates', name: 'dueDate', values: ({ issue_due_date }, today) => dueBuckets(issue_due_date, today) },
]
const aboutNotification = new Set(['types', 'actors'])

/**
 * `except` names one filter to ignore, either a dimension's key or "unread", so that facets can
 * count the alternatives to the current choice.
 */
function matching(items: InboxItem[], query: URLSearchParams, except = ''): InboxItem[] {
  const today = query.get('today') ?? new Date().toISOString().slice(0, 10)
  // This list holds the `name` of a dimension, not its `key`: "status" inverts the filter
  // "statuses".
  const negated = query.get('negated')?.split(',') ?? []
  const after = query.get('received_after') ?? ''
  return items.filter((item) => {
    if (item.created_at < after || (query.get('unread_only') === 'true' && except !== 'unread' && item.read))
      return false
    return dimensions.every(({ key, name, values }) => {
      const wanted = query.get(key)?.split(',').filter(Boolean) ?? []
      if (wanted.length === 0 || key === except) return true
      // Notifications without an issue have no issue fields, so they match neither "is" nor "is not".
      if (!item.issue_id && !aboutNotification.has(key)) return false
      // One shared value is enough for a match, and negation flips the result. An issue without
      // labels therefore passes "label is not".
      return values(item, today).some((value) => wanted.includes(value)) !== negated.includes(name)
    })
  })
}

/** Returns a page of archived rows, each with its latest notification. */
export function archivePage(items: InboxItem[], query: URLSearchParams) {
  const rows = new Map<string, InboxItem>()
  for (const item of matching(items, query)) {
    const row = item.issue_id ?? item.id
    // The first match wins, which is the latest one in a list sorted newest first.
    if (!rows.has(row)) rows.set(row, item)
  }
  const found = [...rows.values()]
  const limit = Number(query.get('limit')) || 50
  const group = query.get('group_id')
  const cursor = query.get('cursor')
  // A cursor is the id of the last item shown, so the page starts one after it. An unknown cursor
  // gives -1 + 1 = 0, the first page.
  const place = group
    ? found.findIndex((item) => (item.issue_id ?? item.id) === group)
    : found.findIndex(({ id }) => id === cursor) + 1
  // A group opens the page that contains it: place 57 with a limit of 50 starts at 50. A group
  // that is not found starts at 0.
  const start = group ? Math.max(0, place - (place % limit)) : place
  const page = found.slice(start, start + limit)
  return { items: page, next_cursor: start + limit < found.length ? (page.at(-1)?.id ?? null) : null }
}

/** Returns the number of rows for each filter value, ignoring the current choice in the same filter. */
export function archiveFacets(items: InboxItem[], query: URLSearchParams) {
  const count = (key: string) => {
    // Sets of row keys count an issue once per value, however many of its notifications have that
    // value.
    const seen = new Map<string, Set<string>>()
    const values = dimensions.find((dimension) => dimension.key === key)?.values
    for (const item of matching(items, query, key))
      for (const value of values?.(item, '') ?? [])
        seen.set(value, (seen.get(value) ?? new Set()).add(item.issue_id ?? item.id))
    return Object.fromEntries([...seen].map(([value, rows]) => [value, rows.size]))
  }
  // Due dates get no counts. They are the only dimension that reads `today`, so `count` needs no
  // real day.
  const keys = ['types', 'actors', 'statuses', 'priorities', 'projects', 'assignees', 'labels']
  const unread = matching(items, query, 'unread').filter(({ read }) => !read)
  return {
    ...Object.fromEntries(keys.map((key) => [key, count(key)])),
    unread: new Set(unread.map((item) => item.issue_id ?? item.id)).size,
  }
}
