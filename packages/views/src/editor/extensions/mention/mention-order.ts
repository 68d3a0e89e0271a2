import { isIssueDirectHit, isProjectDirectHit } from '@quorvel/core/search/direct-hits.ts'
import { partitionStable } from '@quorvel/core/search/partition-results.ts'
import { mentionItemKey, type MentionItem } from './mention-item.ts'

export const MAX_ITEMS = 20
/** The number of rows reserved for projects, if people and issues would fill the list. */
const RESERVED_PROJECT_SLOTS = 5
const RESERVED_DOC_SLOTS = 3

/** Whether the item must stay at the top: one of the current or recent items, or an exact match. */
export function isPinnedAboveTruncation({ group, type, label, description = '' }: MentionItem, query: string): boolean {
  if (group === 'current' || group === 'recent') return true
  if (query === '') return false
  if (type === 'issue') return isIssueDirectHit({ identifier: label, title: description }, query)
  return type === 'project' && isProjectDirectHit({ title: label }, query)
}

export function isDemotedCancelled(item: MentionItem, query: string): boolean {
  const isCancelled =
    (item.type === 'issue' && item.statusCategory === 'closed') ||
    (item.type === 'project' && item.projectStatus === 'cancelled')
  return isCancelled && !isPinnedAboveTruncation(item, query)
}

/** Sorts pinned items first and cancelled ones last. The order is otherwise kept. */
export function demoteCancelledItems(items: readonly MentionItem[], query: string): MentionItem[] {
  const [pinned, others] = partitionStable(items, (item) => isPinnedAboveTruncation(item, query))
  const [cancelled, live] = partitionStable(others, (item) => isDemotedCancelled(item, query))
  return [...pinned, ...live, ...cancelled]
}

/** Shortens the list to the number of visible rows. The highlighted item is always kept. */
export function truncateMentionItems(
  items: readonly MentionItem[],
  query: string,
  selectedKey: string | undefined,
): MentionItem[] {
  if (items.length <= MAX_ITEMS) return [...items]
  const projects = items.filter((item) => item.type === 'project' && !isDemotedCancelled(item, query))
  const docs = items.filter(({ type }) => type === 'doc')
  const selected = items.find((item) => mentionItemKey(item) === selectedKey)
  const reserved = new Set([...projects.slice(0, RESERVED_PROJECT_SLOTS), ...docs.slice(0, RESERVED_DOC_SLOTS)])
  if (selected) reserved.add(selected)
  let budget = MAX_ITEMS - reserved.size
  return items.filter((item) => reserved.has(item) || budget-- > 0)
}

const groups = ['current', 'recent', 'search', 'users', 'issues', 'projects', 'docs', 'cancelled'] as const
export type MentionGroup = (typeof groups)[number]

const groupOfType: Partial<Record<MentionItem['type'], MentionGroup>> = {
  issue: 'issues',
  project: 'projects',
  doc: 'docs',
}

/** Returns the items in groups, in menu order. */
export function groupItems(items: readonly MentionItem[], query: string) {
  const grouped = Map.groupBy(items, (item): MentionGroup =>
    isDemotedCancelled(item, query) ? 'cancelled' : (item.group ?? groupOfType[item.type] ?? 'users'),
  )
  return groups.flatMap((group) => {
    const rows = grouped.get(group)
    return rows ? [{ group, rows }] : []
  })
}
