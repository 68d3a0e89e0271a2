import { describe, expect, it } from 'vitest'
import { toDateOnly } from '../../lib/dates.ts'
import type { IssueTableRowsPage } from '../../types/issue-table.ts'
import { defaultViewState, type IssueViewState } from '../stores/view-state.ts'
import { makeIssue, useFakeApi } from '../testing/fake-api.ts'
import { exportTableIssues, IssueTableExportIntegrityError } from './export-table-issues.ts'
import { issueTableQuery, type IssueTableQueryInput } from './table-query.ts'

const queryOf = (view: Partial<IssueViewState>, more: Partial<IssueTableQueryInput> = {}) =>
  issueTableQuery({
    scope: { type: 'workspace' },
    view: { ...defaultViewState(), ...view },
    today: '2026-11-12',
    ...more,
  })

describe('the query of a page', () => {
  it('names one meaning in one way', () => {
    const view = { unreadFilter: true, agentRunningFilter: true }
    const ids = { unreadIssueIds: new Set(['b', 'a']), workingIssueIds: new Set(['d', 'c']) }
    expect(queryOf(view, ids).filters).toMatchObject({ unread_issue_ids: ['a', 'b'], working_issue_ids: ['c', 'd'] })
    expect(queryOf(view).filters).toEqual({ include_sub_issues: true })
    expect(queryOf({}, { ...ids, search: '  ' })).toEqual(queryOf({}))
  })

  it('leaves out what its scope fixes, "is not" included', () => {
    const view: Partial<IssueViewState> = {
      projectFilters: ['p'],
      includeNoProject: true,
      relationFilters: ['created'],
      negatedFilters: ['project', 'relation'],
    }
    const inProject = queryOf(view, { scope: { type: 'project', projectId: 'q', actorKind: 'agents' } })
    expect(inProject).toMatchObject({ scope: { kind: 'project', project_id: 'q', assignee_types: ['agent', 'squad'] } })
    expect(inProject.filters).toEqual({ relations: ['created'], negate: ['relations'], include_sub_issues: true })
    const mine = queryOf(view, { scope: { type: 'my', userId: 'me', relation: 'all' } })
    expect(mine).toMatchObject({ scope: { kind: 'my', relation: 'any' }, filters: { negate: ['project_ids'] } })
    expect(() => queryOf({}, { scope: { type: 'team', teamId: 't' } })).toThrow(
      'Team issue scope is not supported by the Table query',
    )
  })

  it.each([
    { from: '2026-03-29', to: '2026-03-27', first: '2026-03-27', after: '2026-03-30' },
    { from: '2026-12-31', to: '2026-12-31', first: '2026-12-31', after: '2027-01-01' },
  ])('spans whole days from $from to $to, whichever comes first', ({ from, to, first, after }) => {
    const { date } = queryOf({ dateFilter: { field: 'created_at', from, to } }).filters
    const days = [date?.start, date?.end].map((time) => new Date(time!))
    expect(days.map(toDateOnly)).toEqual([first, after])
    expect(days.map((day) => day.getHours())).toEqual([0, 0])
  })

  it('asks for no range that is none', () => {
    expect(queryOf({ dateFilter: { field: 'created_at', from: '', to: '2026-12-31' } }).filters.date).toBeUndefined()
  })
})

describe('an export', () => {
  const [one, two, three] = [makeIssue(), makeIssue(), makeIssue()]
  const page = (issues: (typeof one)[], next_cursor: string | null, more: Partial<IssueTableRowsPage> = {}) => ({
    rows: issues.map((issue) => ({ issue, direct_child_count: 0 })),
    total: 3,
    next_cursor,
    query_fingerprint: 'same',
    group_key: null,
    parent_id: null,
    ...more,
  })
  const exported = (pages: IssueTableRowsPage[]) => {
    useFakeApi({ listIssueTableRows: async () => pages.shift() })
    return exportTableIssues(queryOf({}))
  }

  it('gives every issue in order', async () => {
    expect(await exported([page([one, two], 'next'), page([three], null)])).toEqual([one, two, three])
  })

  it.each([
    { what: 'lacks a row', pages: [page([one, two], null)] },
    { what: 'repeats a row', pages: [page([one, two], 'next'), page([two], null)] },
    { what: 'repeats a cursor', pages: [page([one], 'next'), page([two], 'next'), page([three], null)] },
    {
      what: 'changes on the way',
      pages: [page([one], 'next'), page([two, three], null, { query_fingerprint: 'new' })],
    },
    { what: 'is not signed', pages: [page([one, two, three], null, { query_fingerprint: '' })] },
    { what: 'is of a group', pages: [page([one, two, three], null, { group_key: 'status:todo' })] },
  ])('gives nothing of a table that $what', async ({ pages }) => {
    await expect(exported(pages)).rejects.toThrow(IssueTableExportIntegrityError)
  })
})
