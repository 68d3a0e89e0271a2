import type { InboxFilters } from './inbox-filters.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { groupInboxRows, inboxRowKey, sortInboxNewestFirst, withCommentAnchor } from './inbox-rows.ts'
import { agentMatches, compile, passes } from './match-inbox.ts'

export interface InboxFilterFacts {
  /** Issues with an active agent run. */
  activeIssueIds?: ReadonlySet<string>
  /**
   * The row that is open beside the list. Opening it marks it as read, and a reply can start or stop an agent. These
   * changes must not remove it from the list, but all others may.
   */
  pinnedUnreadKey?: string | null
  pinnedAgentKey?: string | null
  /** The row that an undo has just restored. The filters for unread rows and agents don't hide it. */
  returnedKey?: string | undefined
  now?: Date
}

const nobody: ReadonlySet<string> = new Set()

/** Returns one row for each issue, newest first: the latest of its notifications that match the filters. */
export function filterInboxItems(
  items: readonly InboxItem[],
  filters: InboxFilters,
  { activeIssueIds = nobody, pinnedUnreadKey, pinnedAgentKey, returnedKey, now = new Date() }: InboxFilterFacts = {},
): InboxItem[] {
  const { notification, issue } = compile(filters, now)
  const rows = groupInboxRows(items).flatMap((group) => {
    const row = isInboxItemSnoozed(group[0]!, now) ? undefined : group.find((item) => passes(notification, item))
    if (!row || !passes(issue, row)) return []
    const key = inboxRowKey(row)
    const isListed =
      key === returnedKey ||
      ((!filters.unreadOnly || !row.read || key === pinnedUnreadKey) &&
        (agentMatches(filters, row, activeIssueIds) || key === pinnedAgentKey))
    return isListed ? withCommentAnchor(row, group) : []
  })
  return sortInboxNewestFirst(rows, now)
}

const isInboxItemSnoozed = ({ snoozed_until }: InboxItem, now: Date) => Date.parse(snoozed_until ?? '') > now.getTime()
