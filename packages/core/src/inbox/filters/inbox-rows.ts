import type { InboxItem } from '../../types/inbox.ts'

/**
 * The key of a notification's row. All notifications of an issue form one row. A notification without an issue has its
 * own row.
 */
export const inboxRowKey = ({ issue_id, id }: Pick<InboxItem, 'issue_id' | 'id'>): string => issue_id ?? id

/** When a notification returned from a snooze. Null if it was never snoozed or still is. */
export const inboxSnoozeReturnedAt = ({ created_at, snoozed_until }: InboxItem, now = new Date()): number | null => {
  const returned = Date.parse(snoozed_until ?? '')
  return returned > Date.parse(created_at) && returned <= now.getTime() ? returned : null
}

/** When a notification arrived or returned from a snooze. */
export const inboxRowTime = (item: InboxItem, now = new Date()): number =>
  inboxSnoozeReturnedAt(item, now) ?? Date.parse(item.created_at)

/** Parses each time once, because a sort compares every item many times. */
const newestFirst = (items: readonly InboxItem[], timeOf: (item: InboxItem) => number): InboxItem[] =>
  items
    .map((item) => ({ item, time: timeOf(item) }))
    .toSorted((one, other) => other.time - one.time)
    .map(({ item }) => item)

export const sortInboxNewestFirst = (items: readonly InboxItem[], now = new Date()): InboxItem[] =>
  newestFirst(items, (item) => inboxRowTime(item, now))

/** Groups notifications by row, newest first within each row. Rows keep the order of their first notification. */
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

/** The archive's rows: one for each issue, without those that are being restored. */
export function deduplicateArchivedInboxItems(items: readonly InboxItem[]): InboxItem[] {
  const rows = new Map<string, InboxItem>()
  for (const item of items)
    if (item.archived !== false && !rows.has(inboxRowKey(item))) rows.set(inboxRowKey(item), item)
  return [...rows.values()]
}

/** The comment or agent run that a notification is about. */
function inboxTimelineTarget({ details }: InboxItem): string | undefined {
  const target = details?.['comment_id'] ?? details?.['task_id']
  return typeof target === 'string' && target ? target : undefined
}

/** Adds the comment at which the issue opens: the first unread one, or else the latest. */
export function withCommentAnchor(
  row: InboxItem,
  group: readonly InboxItem[],
  { keepRequestTarget = true }: { keepRequestTarget?: boolean } = {},
): InboxItem {
  const { comment_id, ...details } = row.details ?? {}
  if (keepRequestTarget && row.type.startsWith('app_') && details['request_id']) return row

  const withTarget = (items: readonly InboxItem[]) => items.filter((item) => inboxTimelineTarget(item) !== undefined)
  const unread = group.filter(({ read }) => !read)
  // Reactions are skipped if possible, because they often refer to a much older comment.
  const news = withTarget(unread).filter(({ type }) => type !== 'reaction_added')
  const anchor = unread.length > 0 ? (news.at(-1) ?? withTarget(unread).at(-1)) : withTarget(group)[0]
  const target = anchor && inboxTimelineTarget(anchor)
  return target === comment_id ? row : { ...row, details: { ...details, ...(target && { comment_id: target }) } }
}
