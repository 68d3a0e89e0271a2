import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueTableGroupDescriptor, IssueTableGroupValue } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { expect, it } from 'vitest'
import type { ColumnMap } from '../../grouping/board-group.ts'
import { planDrop } from '../../drag/plan-drop.ts'
import { buildAssigneeLanes, buildParentLanes, buildProjectLanes } from './build-lanes.ts'
import { arrangeLanes, laneDropRules } from './lane-cells.ts'
import { cellId, laneIdFor, parseCellId, parseLaneId } from './lane-ids.ts'
import { moveLane } from './lane-order.ts'
import { buildServerLanes } from './server-lanes.ts'
import type { SwimLane } from './swim-lane.ts'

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
const getActorName = (_type: string, id: string) => id.toUpperCase()
const projectMap = new Map([['p', { id: 'p', title: 'Zebra' } as Project]])
const statuses = ['todo', 'done']

const make = (...all: Partial<Issue>[]) => all.map((fields, index) => makeIssue({ id: 'abcdefgh'[index], ...fields }))
/** Returns a text for each lane, with its title and the issue ids in each cell: "title|todo|done". */
function draw(lanes: SwimLane[], issues: Issue[]) {
  const grouping = lanes[0]!.key.split(':')[0] as SwimlaneGrouping
  const cells = arrangeLanes(grouping, lanes, statuses, issues)
  return lanes.map(({ key, title }) =>
    [title, ...statuses.map((status) => (cells[cellId(key, status)] ?? []).join(''))].join('|'),
  )
}

it('heads lanes by parents, whose own cards then stand in no other lane', () => {
  const issues = make(
    { title: 'Anchor' },
    { parent_issue_id: 'a', status: 'done' },
    { parent_issue_id: 'gone' },
    { title: 'Boat', parent_issue_id: 'a' },
    { parent_issue_id: 'd' },
    { status: 'cancelled' },
    {},
  )
  const lanes = (known: Issue[], order: string[] = []) => draw(buildParentLanes(issues, known, order, labels), issues)
  expect(lanes(issues)).toEqual(['No parent|g|', 'Other parents|c|', 'Anchor|d|b', 'Boat|e|'])
  expect(lanes(issues, ['d', 'not here', 'a']).slice(2)).toEqual(['Boat|e|', 'Anchor|d|b'])
  const [withParent] = issues.slice(1)
  expect(draw(buildParentLanes([withParent!], issues, [], labels), [withParent!])).toEqual(['No parent||', 'Anchor||b'])
})

it('heads lanes by project, with one to take the project away', () => {
  const issues = make({ project_id: 'p' }, { project_id: 'hidden' })
  expect(draw(buildProjectLanes(issues, projectMap, [], labels), issues)).toEqual(['No project||', '|b|', 'Zebra|a|'])
})

it('heads lanes by assignee: people, agents, squads and what else there may be', () => {
  const issues = make(
    { assignee_type: 'plugin', assignee_id: 'p' },
    { assignee_type: 'squad', assignee_id: 's' },
    { assignee_type: 'agent', assignee_id: 'g' },
    { assignee_type: 'member', assignee_id: 'm' },
    { assignee_type: 'member' },
    { assignee_id: 'm' },
  )
  const lanes = (order: string[]) => draw(buildAssigneeLanes(issues, getActorName, order, labels), issues)
  expect(lanes([])).toEqual(['Unassigned|e|', 'M|d|', 'G|c|', 'S|b|', 'P|a|'])
  expect(lanes(['squad:s'])[1]).toBe('S|b|')
})

const described = (value: IssueTableGroupValue, counts: Record<string, number>): IssueTableGroupDescriptor => ({
  key: JSON.stringify(value),
  count: Object.values(counts).reduce((sum, count) => sum + count, 0),
  value,
  secondary_groups: Object.entries(counts).map(([status, count]) => ({
    key: `key of ${status}`,
    count,
    value: { kind: 'status', status },
  })),
})
const parent = (id: string | null, value_state: 'unset' | 'value' | 'unavailable', title?: string) => {
  const known = title === undefined ? undefined : { id: id!, identifier: 'QRV-1', title, status: 'todo' }
  return described({ kind: 'parent', parent_id: id, value_state, parent: known }, { todo: 1, backlog: 3 })
}

it('shows the server’s lanes as long as a cell of theirs can be seen', () => {
  const options = { visibleStatuses: statuses, projectMap, getActorName, order: ['b'], labels }
  const lanes = buildServerLanes(
    [
      parent('a', 'value', 'Anchor'),
      parent(null, 'unavailable'),
      parent('b', 'value', 'Boat'),
      described({ kind: 'parent', parent_id: 'c', value_state: 'value' }, { todo: 0, backlog: 3 }),
      described({ kind: 'project', project_id: null }, { todo: 1 }),
      parent(null, 'unset'),
    ],
    { ...options, grouping: 'parent' },
  )
  expect(lanes.map(({ title, isPinned, isOrphan }) => [title, isPinned, isOrphan])).toEqual([
    ['Other parents', true, true],
    ['No parent', true, false],
    ['Boat', false, false],
    ['Anchor', false, false],
  ])
  expect(lanes[3]).toMatchObject({ identifier: 'QRV-1', total: 4 })
  expect(lanes[3]!.serverCellKeys!.get('todo')).toBe('key of todo')
  const issues = make({ parent_issue_id: 'hidden' }, { id: 'x' }, { id: 'y', parent_issue_id: 'a' })
  expect(draw(lanes, issues)).toEqual(['Other parents|a|', 'No parent|x|', 'Boat||', 'Anchor|y|'])
})

it('drops cards into a lane and a status at once, but not where nothing may enter', () => {
  const issues = make(
    { id: 'head' },
    { id: 'part', parent_issue_id: 'head' },
    { id: 'lost', parent_issue_id: 'gone' },
    {
      id: 'free',
      position: 40,
    },
  )
  const lanes = buildParentLanes(issues, issues, [], labels)
  // Adds a card for the parent issue itself, like on a page where it is visible.
  const cells: ColumnMap = {
    ...arrangeLanes('parent', lanes, statuses, issues),
    [cellId('parent:(none)', 'todo')]: ['free', 'head'],
  }
  const byId = new Map(issues.map((issue) => [issue.id, issue]))
  const drop = (issueId: string, over: string) =>
    planDrop(
      { atRest: cells, columns: cells, issues: byId },
      { issueId, over },
      { ...laneDropRules(lanes), isManualOrder: true, isArchived: () => false, workflowAnswer: () => 'allowed' },
    )
  expect(drop('free', cellId('parent:head', 'done'))).toMatchObject({
    kind: 'move',
    patch: { parent_issue_id: 'head', status: 'done', position: 40 },
  })
  const within = drop('part', cellId('parent:head', 'done'))
  expect(within).toMatchObject({ kind: 'move', patch: { parent_issue_id: 'head', status: 'done' } })
  expect(drop('part', 'free')).toMatchObject({ patch: { parent_issue_id: null, stage: null, position: 39 } })
  expect(drop('part', 'free')).not.toHaveProperty('patch.status')
  const refused = [drop('head', 'part'), drop('lost', 'free'), drop('free', 'lost')]
  expect(refused.map(({ kind }) => kind)).toEqual(['reset', 'reset', 'reset'])
})

it('applies the workflow of the lane’s project, but keeps the assignee of an assignee’s lane', () => {
  const issues = make({ project_id: 'p' }, { project_id: 'other', assignee_type: 'member', assignee_id: 'm' })
  const dropInto = (lanes: SwimLane[], laneKey: string) =>
    planDrop(
      {
        atRest: {},
        columns: { [cellId(laneKey, 'todo')]: ['b'] },
        issues: new Map(issues.map((issue) => [issue.id, issue])),
      },
      { issueId: 'b', over: cellId(laneKey, 'done') },
      {
        ...laneDropRules(lanes),
        isManualOrder: true,
        isArchived: () => false,
        workflowAnswer: ({ project_id }) => (project_id === 'p' ? 'handoff' : 'blocked'),
      },
    ).kind
  const projects = buildProjectLanes(issues, projectMap, [], labels)
  expect([dropInto(projects, 'project:p'), dropInto(projects, 'project:other')]).toEqual(['handoff', 'blocked'])
  issues[1]!.project_id = 'p'
  expect(dropInto(buildAssigneeLanes(issues, getActorName, [], labels), 'assignee:member:m')).toBe('move')
})

it('keeps the place of lanes that are not there when others are arranged', () => {
  const issues = make(...['a', 'b', 'c'].map((project_id) => ({ project_id })))
  const stored = ['a', 'x', 'b']
  const lanes = buildProjectLanes(issues, new Map(), stored, labels)
  expect(moveLane(lanes, stored, 'c', 'a')).toEqual(['c', 'x', 'a', 'b'])
  expect(moveLane(lanes, stored, 'a', '(none)')).toBeNull()
})

it('tells lanes, cells and cards apart by their ids', () => {
  expect(parseLaneId(laneIdFor('assignee', 'agent:7'))).toEqual({ rawId: 'agent:7' })
  expect(parseCellId(cellId('assignee:agent:7', 'in_progress'))).toEqual({
    laneKey: 'assignee:agent:7',
    status: 'in_progress',
  })
  expect([parseLaneId('issue-1'), parseCellId('issue-1'), parseLaneId(cellId('lane:x', 'y'))]).toEqual([
    null,
    null,
    null,
  ])
})
