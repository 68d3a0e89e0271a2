import type { InboxItem } from '../../types/inbox.ts'

/** All notifications of an issue make one row; one without an issue is a row of its own. */
export const inboxRowKey = ({ issue_id, id }: Pick<InboxItem, 'issue_id' | 'id'>): string => issue_id ?? id

/** When a notification came back from a snooze. Null for one that never slept, or still does. */
export const inboxSnoozeReturnedAt = ({ created_at, snoozed_until }: InboxItem, now = new Date()): number | null => {
  const returned = Date.parse(snoozed_until ?? '')
  return returned > Date.parse(created_at) && returned <= now.getTime() ? returned : null
}

/** When a notification came, or came back. */
export const inboxRowTime = (item: InboxItem, now = new Date()): number =>
  inboxSnoozeReturnedAt(item, now) ?? Date.parse(item.created_at)

/** Reads each time once: a sort compares every item many times. */
const newestFirst = (items: readonly InboxItem[], timeOf: (item: InboxItem) => number): InboxItem[] =>
  items
    .map((item) => ({ item, time: timeOf(item) }))
    .toSorted((one, other) => other.time - one.time)
    .map(({ item }) => item)

export const sortInboxNewestFirst = (items: readonly InboxItem[], now = new Date()): InboxItem[] =>
  newestFirst(items, (item) => inboxRowTime(item, now))

/** Each row's notifications, newest first; the rows stand in the order in which they are first met. */
export function groupInboxRows(items: readonly InboxItem[]): InboxItem[][] {
  const groups = new Map<string, InboxItem[]>()
  for (const item of items) {
    const group = groups.get(inboxRowKey(item))
    if (group) group.push(item)
    else groups.set(inboxRowKey(item), [item])
  }
  return [...groups.values()].map((group) =>
    group.length > 1 ? newestFirst(group, ({ created_at }) => Date.parse(created_at)) : group,
  )
}

/** The archive's rows: one for each issue, without what is being restored. */
export function deduplicateArchivedInboxItems(items: readonly InboxItem[]): InboxItem[] {
  const rows = new Map<string, InboxItem>()
  for (const item of items)
    if (item.archived !== false && !rows.has(inboxRowKey(item))) rows.set(inboxRowKey(item), item)
  return [...rows.values()]
}

/** The comment or the agent's run that a notification is about. */
function inboxTimelineTarget({ details }: InboxItem): string | undefined {
  const target = details?.['comment_id'] ?? details?.['task_id']
  return typeof target === 'string' && target ? target : undefined
}

/** The row with the place where its issue opens: at the first thing not yet read, else at the latest. */
export function withCommentAnchor(
  row: InboxItem,
  group: readonly InboxItem[],
  { keepRequestTarget = true }: { keepRequestTarget?: boolean } = {},
): InboxItem {
  const { comment_id, ...details } = row.details ?? {}
  if (keepRequestTarget && row.type.startsWith('app_') && details['request_id']) return row

  const withTarget = (items: readonly InboxItem[]) => items.filter((item) => inboxTimelineTarget(item) !== undefined)
  const unread = group.filter(({ read }) => !read)
  // A reaction points at a comment that is often much older than the rest.
  const news = withTarget(unread).filter(({ type }) => type !== 'reaction_added')
  const anchor = unread.length > 0 ? (news.at(-1) ?? withTarget(unread).at(-1)) : withTarget(group)[0]
  const target = anchor && inboxTimelineTarget(anchor)
  return target === comment_id ? row : { ...row, details: { ...details, ...(target && { comment_id: target }) } }
}
