import { describe, expect, it } from 'vitest'
import { buildIssueStatusCatalog } from '../../../issue-statuses/status-catalog.ts'
import type { IssueTableFacets, IssueTableGroupDescriptor, IssueTableGroupValue } from '../../../types/issue-table.ts'
import type { Issue, IssueStatus } from '../../../types/issue.ts'
import { makeIssue } from '../../testing/fake-api.ts'
import { workflowColumns } from '../workflow-columns.ts'
import { branchDescriptors, issueMatchesDescriptor } from './group-membership.ts'
import { statusCountsFromFacets } from './status-counts.ts'

const group = (value: IssueTableGroupValue, cells?: IssueTableGroupDescriptor[]): IssueTableGroupDescriptor => ({
  key: JSON.stringify(value),
  count: 1,
  value,
  secondary_groups: cells,
})
const status = (key: string) => group({ kind: 'status', status: key })
const ada = group({ kind: 'assignee', actor: { type: 'member', id: 'ada' } }, [status('todo'), status('done')])
const nobody = group({ kind: 'assignee', actor: null })
const property = (state: 'unset' | 'value' | 'unavailable', value?: unknown) =>
  group({ kind: 'property', property_id: 'p', value_state: state, value })
const parent = (id: string | null, state: 'unset' | 'value' | 'unavailable') =>
  group({ kind: 'parent', parent_id: id, value_state: state })

const mine: Partial<Issue> = { assignee_type: 'member', assignee_id: 'ada' }

describe('an issue belongs to', () => {
  it.each<[string, IssueTableGroupDescriptor, Partial<Issue>, boolean, IssueTableGroupDescriptor?, boolean?]>([
    ['its assignee', ada, mine, true],
    ['nobody, once it is unassigned', nobody, { assignee_type: null, assignee_id: null }, true],
    ['nobody, and not to its assignee', nobody, mine, false],
    ['a cell of its assignee and status', status('todo'), mine, true, ada],
    ['no cell of another status', status('done'), mine, false, ada],
    ['no cell of another assignee', status('todo'), {}, false, ada],
    ['a cell of its category', status('started'), { ...mine, status: 'in_review' }, true, ada, true],
    ['no project', group({ kind: 'project', project_id: null }), {}, true],
    ['its parent', parent('x', 'value'), { parent_issue_id: 'x' }, true],
    ['the lane of parents that cannot be shown', parent(null, 'unavailable'), { parent_issue_id: 'secret' }, true],
    ['no parent', parent(null, 'unset'), { parent_issue_id: 'x' }, false],
    ['those without a value', property('unset'), { properties: { q: 1 } }, true],
    ['those without a value, and not with one', property('unset'), { properties: { p: false } }, false],
    ['its value', property('value', false), { properties: { p: false } }, true],
    ['any value that cannot be shown', property('unavailable'), { properties: { p: 'gone' } }, true],
  ])('%s', (_, descriptor, fields, belongs, primary, isCategory) => {
    expect(issueMatchesDescriptor(makeIssue(fields), descriptor, primary, isCategory)).toBe(belongs)
  })
})

it('reads the cells of a lane in its place, and of them only those of the shown statuses', () => {
  expect(branchDescriptors([ada, nobody])).toEqual([...ada.secondary_groups!, nobody])
  expect(branchDescriptors([ada, nobody], ['done'])).toEqual([status('done'), nobody])
})

describe('the count of each status', () => {
  const custom = { key: 'waiting', category: 'started', is_system: false } as IssueStatus
  const values = ['todo', 'done', 'waiting', 'new_here'].map((key, n) => ({ key, count: n + 1 }))
  const facets: IssueTableFacets = { facets: [{ kind: 'status', values }] }
  it.each([
    { when: 'all are shown', counts: { todo: 1, done: 2, waiting: 3 } },
    { when: 'two are chosen', chosen: ['todo', 'waiting'], counts: { todo: 1, waiting: 3 } },
    { when: 'two are excluded', chosen: ['todo', 'waiting'], negated: true, counts: { done: 2 } },
  ])('leaves out what is not chosen or not known yet, when $when', ({ chosen, negated, counts }) => {
    const found = statusCountsFromFacets(facets, buildIssueStatusCatalog([custom]), chosen, negated)
    expect(Object.fromEntries(found)).toEqual(counts)
  })
})

it('puts columns in the order of the workflow, and hides none that holds issues', () => {
  const steps = ['review', 'todo', 'gone'].map((status_key) => ({ status_key })) as never
  const columns = ['todo', 'review', 'blocked', 'done']
  expect(workflowColumns(columns, { steps }, (key) => key === 'blocked')).toEqual(['review', 'todo', 'blocked'])
  expect(workflowColumns(columns, null)).toBe(columns)
})
