import { describe, expect, it } from 'vitest'
import type { IssueStatus } from '../../../types/issue.ts'
import type { Project } from '../../../types/project.ts'
import { BUILT_IN_STATUS_CATEGORY } from '../../status-category.ts'
import {
  builtinSidebarRequest,
  noProjectCountRequest,
  noProjectSidebarRequest,
  projectSidebarRequest,
} from './row-requests.ts'
import { DEFAULT_SIDEBAR_ISSUE_SETTINGS as usual, DEFAULT_SIDEBAR_PROJECT_SETTINGS } from './settings.ts'
import { sidebarProjects } from './sidebar-projects.ts'
import { issueViewFilterCount, viewSidebarRequest } from './view-request.ts'

const statuses = Object.entries(BUILT_IN_STATUS_CATEGORY).map(([key, category], position): IssueStatus => ({
  id: key,
  key,
  name: key,
  category,
  is_system: true,
  position,
}))
const OLDER_NAMES: Record<string, string> = { done: 'completed', closed: 'canceled' }
const open = ['backlog', 'todo', 'in_progress', 'in_review', 'blocked']

describe('a project’s row', () => {
  it('lists open work until somebody chooses', () => {
    expect(projectSidebarRequest('p', usual, statuses, undefined)).toEqual({
      table: {
        scope: { kind: 'project', project_id: 'p' },
        filters: { statuses: open, include_sub_issues: true },
        sort: { field: 'updated_at', direction: 'desc' },
      },
    })
    const everything = noProjectSidebarRequest({ ...usual, hiddenStatuses: [] }, statuses, 'me')
    expect(everything?.table.filters).toEqual({ include_no_project: true, include_sub_issues: true })
    expect(noProjectCountRequest(statuses).query.filters.statuses).toEqual(open)
  })

  it('knows finished work by the older names of its categories too', () => {
    const older = statuses.map((status) => ({ ...status, category: OLDER_NAMES[status.category] ?? status.category }))
    expect(noProjectCountRequest(older as IssueStatus[]).query.filters.statuses).toEqual(open)
  })

  it('lists nothing where nothing can match', () => {
    const hidden = { ...usual, hiddenStatuses: statuses.map(({ key }) => key) }
    expect(projectSidebarRequest('p', hidden, statuses, 'me')).toBeNull()
    expect(builtinSidebarRequest('subscribed', hidden, statuses)).toBeNull()
    expect(projectSidebarRequest('p', { ...usual, assignee: 'me' }, statuses, undefined)).toBeNull()
  })
})

it('asks for the issues that agents work on in one way', () => {
  const [one, other] = [
    ['a', 'b'],
    ['b', 'a'],
  ].map((ids) => builtinSidebarRequest('working', usual, statuses, ids))
  expect(one?.table.filters.working_issue_ids).toEqual(['a', 'b'])
  expect(other).toEqual(one)
})

describe('a saved view’s row', () => {
  it('lists what its page shows', () => {
    const view = {
      scope_type: 'project',
      scope_id: 'p',
      scope_variant: 'members',
      query: { projectFilters: ['q'], negatedFilters: ['project'], unreadFilter: true, dueDateFilters: ['today'] },
      display: { showSubIssues: false, sortBy: 'title', sortDirection: 'asc' },
    }
    expect(viewSidebarRequest(view, '2026-11-12')).toEqual({
      table: {
        scope: { kind: 'project', project_id: 'p', assignee_types: ['member'] },
        filters: { due_dates: ['today'], today: '2026-11-12', unread_issue_ids: [], include_sub_issues: false },
        sort: { field: 'title', direction: 'asc' },
      },
    })
  })

  it.each([
    { scope_type: 'my', scope_variant: 'involved', scope: { kind: 'my', relation: 'involved' } },
    { scope_type: 'my', scope_variant: null, scope: { kind: 'my', relation: 'any' } },
    { scope_type: 'my', scope_variant: 'watched' },
    { scope_type: 'project', scope_id: null },
    { scope_type: 'galaxy' },
  ])('has the scope of the view: $scope_type, $scope_variant', ({ scope, ...view }) => {
    expect(viewSidebarRequest(view, '2026-11-12')?.table.scope).toEqual(scope)
  })

  it('counts what the view filters by', () => {
    const condition = { type: 'condition', field: 'status', values: ['todo'] }
    const query = {
      includeNoAssignee: true,
      negatedFilters: ['assignee'],
      agentIdleFilter: true,
      propertyFilters: { size: ['3', '4'], gone: [] },
      advancedFilter: { type: 'group', children: [condition, condition, { ...condition, values: [] }] },
    }
    expect(issueViewFilterCount(query)).toBe(5)
    expect(issueViewFilterCount(null)).toBe(0)
  })
})

it('lists projects in the order chosen, those without a place last', () => {
  const project = (id: string, more: Partial<Project> = {}): Project => ({
    id,
    workspace_id: 'ws',
    title: id,
    status: 'planned',
    created_at: `2026-01-0${id.length}T00:00:00.000Z`,
    ...more,
  })
  const projects = [
    project('new'),
    project('b', { lead_type: 'member', lead_id: 'me', updated_at: '2026-02-01T00:00:00.000Z' }),
    project('Ännchen'),
    project('aa', { lead_type: 'agent', lead_id: 'me' }),
    project('done', { status: 'completed' }),
    project('old', { archived_at: '2026-01-01T00:00:00.000Z' }),
  ]
  const listed = (more: Partial<typeof DEFAULT_SIDEBAR_PROJECT_SETTINGS>) =>
    sidebarProjects(projects, { ...DEFAULT_SIDEBAR_PROJECT_SETTINGS, ...more }, ['aa', 'gone', 'b'], 'me')
      .map(({ id }) => id)
      .join(' ')
  expect(listed({})).toBe('aa b new Ännchen')
  expect(listed({ ordering: 'name' })).toBe('aa Ännchen b new')
  expect(listed({ ordering: 'updated' })).toBe('b Ännchen new aa')
  expect(listed({ ordering: 'created' })).toBe('Ännchen new aa b')
  expect(listed({ onlyMine: true })).toBe('b')
})
