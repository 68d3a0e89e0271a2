/*
 * Checks the order, columns and lookups of statuses against two catalogs: one built from
 * `entries`, and one whose list has not loaded. Both go through `buildIssueStatusCatalog`, as in
 * the application, so the tests also cover how unknown categories, archived statuses and absent
 * built-in ones pass from the lookups into the columns.
 */
import { expect, it } from 'vitest'
import type { IssueStatus } from '../types/issue.ts'
import { buildIssueStatusCatalog } from './status-catalog.ts'
import { statusColumnKeys, visibleStatusKeys } from './status-columns.ts'
import { compareIssueStatusEntries } from './status-order.ts'

/**
 * The key doubles as id and name. The category is cast, so that values outside the type, such as
 * "completed", can be passed.
 */
const status = (key: string, category: string, fields: Partial<IssueStatus> = {}): IssueStatus => ({
  id: key,
  key,
  name: key,
  category: category as IssueStatus['category'],
  is_system: false,
  position: 1,
  ...fields,
})
/**
 * Listed out of order, so that sorting has to move them. Most share position 1, which leaves the
 * later rules of the comparison to decide.
 */
const entries = [
  status('strange', 'no such category'),
  status('zeta', 'started'),
  status('alpha', 'started'),
  status('in_progress', 'started', { is_system: true }),
  status('shipped', 'completed', { position: 2 }),
  status('done', 'done', { is_system: true }),
  status('old', 'unstarted', { archived_at: '2026-01-01' }),
  status('todo', 'unstarted', { is_system: true, position: 2 }),
]
const catalog = buildIssueStatusCatalog(entries)
const notLoaded = buildIssueStatusCatalog(undefined)

it('orders statuses as the server does', () => {
  expect(entries.toSorted(compareIssueStatusEntries).map(({ key }) => key)).toEqual([
    'old',
    'todo',
    'in_progress',
    'alpha',
    'zeta',
    'done',
    'shipped',
    'strange',
  ])
})

it('has a column for each status, and for built-in ones that the server leaves out', () => {
  const builtIn = ['backlog', 'todo', 'in_progress', 'in_review', 'blocked', 'done', 'cancelled']
  expect(statusColumnKeys(notLoaded)).toEqual(builtIn)
  // In each category, built-in statuses absent from the list come before the listed ones, hence
  // "in_review" and "blocked" before "in_progress". "old" is archived and "strange" has no known
  // category, so neither gets a column.
  expect(statusColumnKeys(catalog)).toEqual([
    'backlog',
    'todo',
    'in_review',
    'blocked',
    'in_progress',
    'alpha',
    'zeta',
    'done',
    'shipped',
    'cancelled',
  ])
})

it.each([
  { what: 'whoever asks for a status sees it, hidden or archived', filters: ['old', 'zeta'], shown: ['old', 'zeta'] },
  { what: 'a status that is gone shows nothing', filters: ['gone'], shown: [] },
  {
    what: 'all but some',
    filters: ['alpha', 'todo'],
    negated: true,
    shown: ['backlog', 'done', 'shipped', 'cancelled'],
  },
  { what: 'all but the hidden ones', filters: [], shown: ['backlog', 'todo', 'alpha', 'done', 'shipped', 'cancelled'] },
])('shows the columns of a filter: $what', ({ filters, negated, shown }) => {
  // Hiding counts for a negated or empty filter, but not for statuses that a filter selects, as
  // "zeta" shows.
  const hidden = ['zeta', 'in_review', 'blocked', 'in_progress']
  expect(visibleStatusKeys(filters, hidden, catalog, negated)).toEqual(shown)
})

it('shows every column until it can tell which ones a filter means', () => {
  // "zeta" could be a custom status, so the filter stays pending and only hiding applies, which
  // removes "done".
  expect(visibleStatusKeys(['zeta'], ['done'], notLoaded)).toEqual([
    'backlog',
    'todo',
    'in_progress',
    'in_review',
    'blocked',
    'cancelled',
  ])
  // A built-in key needs no catalog, so this filter resolves at once and overrides the hiding.
  expect(visibleStatusKeys(['todo'], ['todo'], notLoaded)).toEqual(['todo'])
})

it('answers for any key, loaded or not', () => {
  const { categoryOf, labelOf, colorOf, iconOf } = buildIssueStatusCatalog([
    status('qa', 'completed', { name: 'Quality', color: '#ef4444', icon: 'slash' }),
    status('todo', 'unstarted', { is_system: true, name: '', color: '#ef4444', icon: 'slash' }),
  ])
  // "completed" is normalized to "done". The key "done" isn't in this list and falls back to its
  // built-in category, while "gone" counts as unstarted.
  expect(['qa', 'todo', 'done', 'gone'].map(categoryOf)).toEqual(['done', 'unstarted', 'done', 'unstarted'])
  // An empty name falls through to the built-in label. "closed" is a category rather than a
  // status, and "gone" is returned as it is.
  expect(['qa', 'todo', 'closed', 'gone'].map(labelOf)).toEqual(['Quality', 'To do', 'Closed', 'gone'])
  expect(['qa', 'todo', 'gone'].map((key) => [colorOf(key), iconOf(key)])).toEqual([
    ['#ef4444', 'slash'],
    [null, null],
    [null, null],
  ])
})
