/*
 * Checks the inbox filters against one small set of notifications: which rows are listed, how
 * facet values are counted, where an issue opens, how stored filters are read and cut down to what
 * a server supports, and which snooze times come out. Where the time matters it is passed in, so
 * results don't depend on when the tests run.
 */
import { describe, expect, it } from 'vitest'
import type { InboxItem } from '../../types/inbox.ts'
import { filterInboxItems, type InboxFilterFacts } from './filter-inbox-items.ts'
import { inboxFacetCounts } from './inbox-facet-counts.ts'
import { EMPTY_INBOX_FILTERS, effectiveInboxFilters, sanitizeInboxFilters, type InboxFilters } from './inbox-filters.ts'
import { withCommentAnchor } from './inbox-rows.ts'
import { inboxSnoozeOptions, inboxSnoozePickedTime } from './snooze.ts'

/**
 * Months count from 0, so this is 12 November. 14:10 counts as day for snoozing and lies after the
 * notices, which are created just past 09:00.
 */
const now = new Date(2026, 10, 12, 14, 10)

/** A notification created at `minute`. A higher number is newer. */
const notice = (issue_id: string | null, minute: number, more: Partial<InboxItem> = {}): InboxItem => ({
  id: `n${minute}`,
  workspace_id: 'ws',
  type: 'status_changed',
  issue_id,
  read: false,
  created_at: new Date(2026, 10, 12, 9, minute).toISOString(),
  issue_status: 'todo',
  issue_priority: 'none',
  issue_label_ids: [],
  ...more,
})
const comment = (id: string, type = 'new_comment') => ({ type, details: { comment_id: id } })

/**
 * Issue `a` has two notifications, so its row can match through the older one. `n4` has no issue
 * and therefore fails every issue filter. `n6` is put off until midnight, so it is missing from
 * the lists at `now`.
 */
const items = [
  notice('a', 1, comment('c1', 'mentioned')),
  notice('a', 5),
  notice('b', 3, { read: true, issue_status: 'done', issue_label_ids: ['bug'] }),
  notice(null, 4, { type: 'autopilot_paused' }),
  notice('c', 6, { snoozed_until: new Date(2026, 10, 13).toISOString() }),
]
const listed = (filters: Partial<InboxFilters>, facts: InboxFilterFacts = {}) =>
  filterInboxItems(items, { ...EMPTY_INBOX_FILTERS, ...filters }, { now, ...facts }).map(({ id }) => id)

describe('the list', () => {
  // With "is not bug", `n5` passes because its label list is empty, while `n4` has null instead of
  // values and never matches. A pinned key only excuses its row from the unread filter: `b` still
  // fails on status.
  it.each<{ when: string; filters: Partial<InboxFilters>; facts?: InboxFilterFacts; shows: string[] }>([
    { when: 'nothing is chosen: the latest of each issue, but none put off', filters: {}, shows: ['n5', 'n4', 'n3'] },
    { when: 'mentions are asked for, also older ones', filters: { types: ['mention'] }, shows: ['n1'] },
    { when: 'a label is not wanted', filters: { labels: ['bug'], negated: ['label'] }, shows: ['n5'] },
    { when: 'only unread', filters: { unreadOnly: true }, shows: ['n5', 'n4'] },
    {
      when: 'the open row was read by opening it',
      filters: { unreadOnly: true },
      facts: { pinnedUnreadKey: 'b' },
      shows: ['n5', 'n4', 'n3'],
    },
    {
      when: 'the open row is of another status',
      filters: { unreadOnly: true, statuses: ['todo'] },
      facts: { pinnedUnreadKey: 'b' },
      shows: ['n5'],
    },
    {
      when: 'no agent works on it',
      filters: { agent: 'idle' },
      facts: { activeIssueIds: new Set(['a']) },
      shows: ['n3'],
    },
    { when: 'it is due never', filters: { dueDates: ['none'] }, shows: ['n5', 'n3'] },
    { when: 'it came today', filters: { received: 'today' }, shows: ['n5', 'n4', 'n3'] },
  ])('shows $shows when $when', ({ filters, facts, shows }) => expect(listed(filters, facts)).toEqual(shows))

  it('puts what comes back from snooze where it came back', () => {
    // The snooze of `n6` ended at midnight, so at 08:00 that midnight is its row time, later than
    // the creation of the others.
    const later = new Date(2026, 10, 13, 8)
    expect(listed({}, { now: later })[0]).toBe('n6')
  })
})

it('counts each value as if it were the only one of its dimension', () => {
  const { types, statuses, unread } = inboxFacetCounts(
    items.slice(0, 4),
    { ...EMPTY_INBOX_FILTERS, types: ['mention'] },
    { now },
  )
  // The chosen type is ignored here, so issue `a` counts under both mention and change.
  expect(Object.fromEntries(types)).toEqual({ mention: 1, change: 2, system: 1 })
  // Other dimensions do respect the chosen type: `b` has no mention, so its "done" is not counted.
  expect(Object.fromEntries(statuses)).toEqual({ todo: 1 })
  expect(unread).toBe(1)
})

it.each([
  {
    when: 'only a reaction has a place',
    group: [notice('a', 2), notice('a', 1, comment('old', 'reaction_added'))],
    opens: 'old',
  },
  {
    when: 'there are several unread',
    group: [
      notice('a', 4, comment('c4')),
      notice('a', 3, comment('c3')),
      notice('a', 2, comment('old', 'reaction_added')),
      notice('a', 1, { ...comment('c1'), read: true }),
    ],
    opens: 'c3',
  },
  {
    when: 'all is read',
    group: [notice('a', 2, { ...comment('c2'), read: true }), notice('a', 1, { ...comment('c1'), read: true })],
    opens: 'c2',
  },
  {
    when: 'only a status changed since',
    group: [notice('a', 2), notice('a', 1, { ...comment('c1'), read: true })],
    opens: undefined,
  },
])('opens at $opens when $when', ({ group, opens }) => {
  // The row is the first of its group, which is ordered newest first. The oldest unread comment is
  // thus the last match, `c3` rather than `c4`.
  expect(withCommentAnchor(group[0]!, group).details?.['comment_id']).toBe(opens)
})

it('reads selections of any age', () => {
  // The negated status is dropped because no status is selected, and "gossip" because it is no
  // known group.
  expect(sanitizeInboxFilters({ idleOnly: true, negated: ['status'], types: ['mention', 'gossip'] })).toEqual({
    ...EMPTY_INBOX_FILTERS,
    agent: 'idle',
    types: ['mention'],
  })
  expect(sanitizeInboxFilters([])).toEqual(EMPTY_INBOX_FILTERS)
})

it('sets aside what a server has not shown to know', () => {
  const filters: InboxFilters = {
    ...EMPTY_INBOX_FILTERS,
    priorities: ['high'],
    projects: ['p'],
    statuses: ['todo'],
    negated: ['status'],
    agent: 'idle',
  }
  const unknown = { priority: 'supported', issueFields: 'unknown' } as const
  // "unknown" is treated like "unsupported", so the projects go.
  expect(effectiveInboxFilters(filters, unknown)).toEqual({ ...filters, projects: [] })
  // For an archive without the issue fields, negated dimensions go too, so the status disappears
  // together with its "is not".
  expect(effectiveInboxFilters(filters, { ...unknown, archived: true })).toEqual({
    ...EMPTY_INBOX_FILTERS,
    priorities: ['high'],
  })
})

describe('snoozing', () => {
  it('keeps the clock by day and ends in the morning by night', () => {
    const timesOf = (from: Date) =>
      Object.fromEntries(inboxSnoozeOptions(from).map(({ preset, until }) => [preset, until]))
    expect(timesOf(now)).toMatchObject({
      hours_3: new Date(2026, 10, 12, 17, 10),
      days_3: new Date(2026, 10, 15, 14, 10),
    })
    // 23:10 is night, so one day ends at 09:00 instead of 23:10. Options in hours ignore the
    // night.
    expect(timesOf(new Date(2026, 10, 12, 23, 10))).toMatchObject({
      hours_1: new Date(2026, 10, 13, 0, 10),
      days_1: new Date(2026, 10, 13, 9),
    })
  })

  // `Date` rolls 24:00 over to the next midnight. 14:10 equals `now`, and a snooze must end
  // strictly later.
  it.each([
    { time: '24:00', until: new Date(2026, 10, 13) },
    { time: '14:10', until: null },
    { time: '15:x', until: null },
  ])('reads $time of today as $until', ({ time, until }) => {
    expect(inboxSnoozePickedTime(now, time, now)).toEqual(until)
  })

  it('takes nothing further off than the server does', () => {
    // This is 366 days and one minute ahead, just over the limit.
    expect(inboxSnoozePickedTime(new Date(2027, 10, 13), '14:11', now)).toBeNull()
  })
})
