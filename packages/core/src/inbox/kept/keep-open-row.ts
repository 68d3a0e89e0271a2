import type { InboxFilters } from '../filters/inbox-filters.ts'
import type { InboxItem, SnoozedInboxEntry } from '../../types/inbox.ts'
import type { Issue } from '../../types/issue.ts'
import type { InboxBarAction } from '../bar-action-notes.ts'
import { inboxRowKey } from '../filters/inbox-rows.ts'
import type { HeldInboxRow } from '../inbox-selection-store.ts'

/** The open row, kept in its place although it is no longer in the list. */
export interface KeptInboxRow {
  key: string
  item: InboxItem
  /** "filtered": the notification is still live, but no longer matches the filters. */
  reason: 'archived' | 'snoozed' | 'filtered'
}

export interface KeptRows {
  rows: readonly InboxItem[]
  kept: KeptInboxRow | null
}

interface KeepOptions {
  /** Snoozed notifications aren't in the live list either. This list tells them from archived ones. */
  snoozed?: readonly SnoozedInboxEntry[]
  now?: number
}

const isLater = (time: string | null | undefined, now: number) => Date.parse(time ?? '') > now

/**
 * Puts the open row back in its place if something other than the reader's own inbox action removed it: its issue was
 * completed, another window archived it, or an edit means that it no longer matches the filters. `notifications` are
 * all live ones, unfiltered.
 */
export function keepOpenInboxRow(
  rows: readonly InboxItem[],
  notifications: readonly InboxItem[],
  held: HeldInboxRow | undefined,
  openKey: string | null,
  filters: InboxFilters,
  { snoozed = [], now = Date.now() }: KeepOptions = {},
): KeptRows {
  if (!openKey || held?.key !== openKey || rows.some((row) => inboxRowKey(row) === openKey)) return { rows, kept: null }
  const kept = keptRow(notifications, held, snoozed, now)
  // If the reader has changed the filters, the row may disappear.
  if (kept.reason === 'filtered' && held.filters !== filters) return { rows, kept: null }
  return { rows: rows.toSpliced(held.index, 0, kept.item), kept }
}

function keptRow(
  notifications: readonly InboxItem[],
  { key, item }: HeldInboxRow,
  snoozed: readonly SnoozedInboxEntry[],
  now: number,
): KeptInboxRow {
  const group = notifications.filter((one) => inboxRowKey(one) === key)
  const latest = group.find(({ id }) => id === item.id) ?? group[0]
  if (latest) {
    const isAsleep = group.some(({ snoozed_until }) => isLater(snoozed_until, now))
    return { key, item: latest, reason: isAsleep ? 'snoozed' : 'filtered' }
  }
  const entry = snoozed.find(({ issue_id, snoozed_until }) => issue_id === key && isLater(snoozed_until, now))
  if (!entry) return { key, item, reason: 'archived' }
  const { item_id: id, snoozed_until } = entry
  return { key, item: { ...item, id, snoozed_until }, reason: 'snoozed' }
}

/**
 * Whether an issue has the change that was made in the action bar. Starting an agent needs a confirmation, which the
 * reader may have cancelled.
 */
export function reflects(issue: Pick<Issue, 'status' | 'assignee_id'> | undefined, action: InboxBarAction): boolean {
  if (!issue || action.type === 'quick_action') return true
  if (action.type === 'status') return issue.status === action.status
  return (issue.assignee_id ?? null) === (action.assignee?.id ?? null)
}
