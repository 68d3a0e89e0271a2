/*
 * Checks how the open row is put back into a list that has lost it, and which row comes after it.
 * The first part starts from one held row and a fixed clock, varies the lists and the filters
 * object, and compares the resulting ids and reason. The second part varies the starting row and
 * the rows that leave with it.
 */
import { describe, expect, it } from 'vitest'
import type { InboxItem, SnoozedInboxEntry } from '../../types/inbox.ts'
import { EMPTY_INBOX_FILTERS, type InboxFilters } from '../filters/inbox-filters.ts'
import { nextInboxRow } from '../open-row.ts'
import { keepOpenInboxRow } from './keep-open-row.ts'

const now = Date.parse('2026-11-12T12:00:00Z')
/**
 * `later` is 21 hours after `now` and `earlier` three hours before it, so a snooze until the first
 * still runs and one until the second is over.
 */
const [later, earlier] = ['2026-11-13T09:00:00Z', '2026-11-12T09:00:00Z']
const row = (id: string, more: Partial<InboxItem> = {}): InboxItem => ({
  id: `n-${id}`,
  workspace_id: 'ws',
  type: 'new_comment',
  issue_id: id,
  read: true,
  created_at: earlier,
  ...more,
})
/**
 * Index 2 lies beyond the default list of one row, so `toSpliced` appends the kept row after
 * `n-a`.
 */
const held = { key: 'open', item: row('open'), index: 2, filters: EMPTY_INBOX_FILTERS }
const entry = (snoozed_until: string): SnoozedInboxEntry => ({
  issue_id: 'open',
  item_id: 'slept',
  snoozed_until,
  snoozed_at: earlier,
  updates: 0,
})

describe('the open row', () => {
  it.each<{
    when: string
    rows?: InboxItem[]
    notifications?: InboxItem[]
    snoozed?: SnoozedInboxEntry[]
    filters?: InboxFilters
    shows: string[]
    reason: string | undefined
  }>([
    { when: 'it is still listed', rows: [row('open')], shows: ['n-open'], reason: undefined },
    { when: 'it was archived, at the end of a shorter list', shows: ['n-a', 'n-open'], reason: 'archived' },
    { when: 'it was put off', snoozed: [entry(later)], shows: ['n-a', 'slept'], reason: 'snoozed' },
    { when: 'its snooze is over', snoozed: [entry(earlier)], shows: ['n-a', 'n-open'], reason: 'archived' },
    {
      when: 'an edit keeps it from matching',
      notifications: [row('open')],
      shows: ['n-a', 'n-open'],
      reason: 'filtered',
    },
    {
      when: 'the reader has chosen other filters',
      notifications: [row('open')],
      filters: { ...EMPTY_INBOX_FILTERS },
      shows: ['n-a'],
      reason: undefined,
    },
  ])(
    'gives $reason when $when',
    ({ rows = [row('a')], notifications = [], snoozed = [], filters = EMPTY_INBOX_FILTERS, shows, reason }) => {
      // The copied filters in the last case have equal content but another identity, which counts
      // as a change and lets the row go.
      const result = keepOpenInboxRow(rows, notifications, held, 'open', filters, { snoozed, now })
      expect(result.rows.map(({ id }) => id)).toEqual(shows)
      expect(result.kept?.reason).toBe(reason)
    },
  )
})

// The rows below are preferred, then those above: from `b` with `c` leaving, `a` is next. A key
// that isn't listed leads to the first row.
it.each([
  { key: 'a', takes: [], next: 'b' },
  { key: 'c', takes: [], next: 'b' },
  { key: 'a', takes: ['b'], next: 'c' },
  { key: 'b', takes: ['c'], next: 'a' },
  { key: 'b', takes: ['a', 'c'], next: undefined },
  { key: 'elsewhere', takes: [], next: 'a' },
])('after $key comes $next while $takes leave too', ({ key, takes, next }) => {
  const rows = ['a', 'b', 'c'].map((id) => row(id))
  expect(nextInboxRow(rows, key, ({ issue_id }) => takes.includes(issue_id ?? ''))?.issue_id).toBe(next)
})
