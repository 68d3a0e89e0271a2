import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueTableGroupValue } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { expect, it } from 'vitest'
import { issueMatchesGroup } from '../drag/group-moves.ts'
import { buildColumns, buildGroups } from './build-groups.ts'
import { groupOf } from './group-of.ts'

const labels = {
  noAssignee: 'Unassigned',
  noProject: 'No project',
  noParent: 'No parent',
  otherParents: 'Other parents',
  noValue: 'No value',
  unavailable: 'Not available',
  yes: 'Yes',
  no: 'No',
}
const projectMap = new Map(
  [
    ['p1', 'Zebra'],
    ['p2', 'Ant'],
  ].map(([id, title]) => [id!, { id, title } as Project]),
)
const area = {
  id: 'area',
  config: { options: ['north', 'south'].map((id) => ({ id, name: id.toUpperCase(), color: '#123' })) },
} as Property
const names = { getActorName: (_type: string, id: string) => id.toUpperCase(), projectMap, labels }

const make = (fields: Partial<Issue>[]) => fields.map((each, index) => makeIssue({ id: 'abcdefgh'[index], ...each }))
function board(issues: Issue[], grouping: string, groupingProperty?: Property) {
  const groups = buildGroups(issues, ['todo', 'done'], grouping, { ...names, groupingProperty })
  const known = groupingProperty && new Set(groupingProperty.config.options.map(({ id }) => id))
  const columns = buildColumns(issues, groups, grouping, known)
  return { groups, shown: groups.map(({ id, title }) => `${id} ${title}: ${columns[id]!.join('')}`) }
}

it('has a column for each status that is shown, and leaves other issues out', () => {
  const issues = make([{ status: 'done' }, { status: 'cancelled' }, { status: 'done' }])
  expect(board(issues, 'status').shown).toEqual(['status:todo todo: ', 'status:done done: ac'])
})

it('puts people before agents, agents before squads, and those without anybody behind them', () => {
  const issues = make([
    { assignee_type: 'plugin', assignee_id: 'p' },
    { assignee_type: 'member' },
    { assignee_type: 'squad', assignee_id: 's' },
    { assignee_type: 'agent', assignee_id: 'g' },
    { assignee_type: 'member', assignee_id: 'z' },
    { assignee_type: 'member', assignee_id: 'b' },
  ])
  expect(board(issues, 'assignee').shown).toEqual([
    'assignee:member:b B: f',
    'assignee:member:z Z: e',
    'assignee:agent:g G: d',
    'assignee:squad:s S: c',
    'assignee:unassigned Unassigned: b',
    'assignee:plugin:p P: a',
  ])
})

it('always offers to take the project away, except on an empty board', () => {
  const issues = make(['p1', 'hidden', 'p2', 'p1'].map((project_id) => ({ project_id })))
  expect(board(issues, 'project').shown).toEqual([
    'project:none No project: ',
    'project:p2 Ant: c',
    'project:hidden Not available: b',
    'project:p1 Zebra: ad',
  ])
  expect(board([], 'project').shown).toEqual([])
})

it('puts issues whose option is gone beside those without a value, and still knows them apart', () => {
  const issues = make(['south', 'removed', ['south'], undefined].map((value) => ({ properties: { area: value } })))
  const { groups, shown } = board(issues, 'property:area', area)
  expect(shown).toEqual([
    'property:area:north NORTH: ',
    'property:area:south SOUTH: a',
    'property:area:none No value: bcd',
  ])
  expect(issues.map((issue) => issueMatchesGroup(issue, groups[2]!))).toEqual([false, false, true, true])
})

it.each<{ value: IssueTableGroupValue; id: string; title: string }>([
  { value: { kind: 'status', status: 'todo' }, id: 'status:todo', title: 'todo' },
  { value: { kind: 'project', project_id: 'p2' }, id: 'project:p2', title: 'Ant' },
  { value: { kind: 'project', project_id: 'hidden' }, id: 'project:hidden', title: 'Not available' },
  { value: { kind: 'assignee', actor: { type: 'agent', id: 'g' } }, id: 'assignee:agent:g', title: 'G' },
  { value: { kind: 'assignee', actor: { type: 'plugin', id: 'p' } }, id: 'assignee:unassigned', title: 'Unassigned' },
  {
    value: { kind: 'property', property_id: 'area', value_state: 'value', value: 'north' },
    id: 'property:area:north',
    title: 'NORTH',
  },
  {
    value: { kind: 'property', property_id: 'area', value_state: 'unavailable' },
    id: 'property:area:none',
    title: 'Not available',
  },
  {
    value: { kind: 'property', property_id: 'due', value_state: 'value', value: false },
    id: 'property:due:none',
    title: 'No',
  },
])('names the server’s group $id as the board does', ({ value, id, title }) => {
  expect(groupOf({ key: id, count: 7, value }, { ...names, properties: [area] })).toMatchObject({
    id,
    title,
    totalCount: 7,
  })
})
