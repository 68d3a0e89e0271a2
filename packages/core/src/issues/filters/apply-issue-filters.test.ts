import { expect, it } from 'vitest'
import { makeIssue } from '../testing/fake-api.ts'
import { applyIssueFilters, filterIssues } from './apply-issue-filters.ts'
import { dueDateMatches } from './due-dates.ts'
import { emptyFilterFields } from './filter-fields.ts'
import { createFilterCondition as condition, createFilterGroup as group } from './filter-tree.ts'

const [mine, planned, free] = [
  makeIssue({ assignee_type: 'member', assignee_id: 'me', project_id: 'app' }),
  makeIssue({ project_id: 'shop', labels: [{ id: 'bug', name: 'Bug', color: '#ef4444' }] }),
  makeIssue({ creator_type: 'agent', creator_id: 'fern', requester_id: 'me' }),
]
const issues = [mine, planned, free]
const all = emptyFilterFields()

it.each([
  { when: 'nobody has read what agents do', filters: { idleOnly: true }, finds: [] },
  { when: 'nobody has read what is unread', filters: { unreadOnly: true }, finds: [] },
  { when: 'project statuses are not read', filters: { projectStatusFilters: ['paused'] }, finds: issues },
  { when: 'subscriptions are not read', filters: { relationFilters: ['subscribed'] }, finds: issues },
  {
    when: 'only one condition has an answer',
    filters: { advancedFilter: group('all', [condition('relation', ['subscribed']), condition('label', ['bug'])]) },
    finds: [planned],
  },
  {
    when: 'no condition has an answer',
    filters: { advancedFilter: group('any', [condition('projectStatus', ['paused']), condition('status')]) },
    finds: issues,
  },
])('knows what it can’t know when $when', ({ filters, finds }) => {
  expect(applyIssueFilters(issues, { ...all, ...filters }, { relation: { userId: 'me' } })).toEqual(finds)
})

it('finds by what agents do and who asked them', () => {
  const facts = { activeIssueIds: new Set([mine.id, free.id]), runningIssueIds: new Set([free.id]) }
  expect(filterIssues(issues, { ...all, ...facts, agentIdleFilter: true })).toEqual([planned])
  expect(filterIssues(issues, { ...all, ...facts, agentRunningFilter: true })).toEqual([free])
  const created = { ...all, relationFilters: ['created'], relationContext: { userId: 'me' } }
  expect(filterIssues([free], created)).toEqual([free])
  expect(filterIssues([{ ...free, requester_id: 'ana' }], created)).toEqual([])
})

it.each([
  { bucket: 'this_week', today: '2026-11-15', first: '2026-11-09', last: '2026-11-15', weekday: 'Sunday' },
  { bucket: 'this_week', today: '2026-11-16', first: '2026-11-16', last: '2026-11-22', weekday: 'Monday' },
  { bucket: 'next_7_days', today: '2026-12-29', first: '2026-12-29', last: '2027-01-04', weekday: 'Tuesday' },
])('counts $bucket on a $weekday from $first to $last', ({ bucket, today, first, last }) => {
  const beside = (day: string, days: number) => new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 10)
  const days = [beside(first, -1), first, last, beside(last, 1)]
  expect(days.map((day) => dueDateMatches(day, bucket, today))).toEqual([false, true, true, false])
})

it('takes an impossible day for none', () => {
  expect(dueDateMatches('2026-02-30', 'none', '2026-02-01')).toBe(true)
  expect(dueDateMatches('2026-02-01', 'today', 'today')).toBe(false)
})
