/*
 * Tests the functions behind the projects page: filtering, sorting, grouping into board columns,
 * the patch for a moved project, derived progress, lead permissions and the recognition of
 * repository text. Small project objects are built from defaults, and lists are compared as a
 * string of ids, so one expectation covers both which projects remain and their order.
 */
import { describe, expect, it } from 'vitest'
import type { Project } from '../types/project.ts'
import { canChangeProjectLead, canManageProjectAccess } from './project-access.ts'
import { getProjectProgress } from './project-progress.ts'
import { looksLikeRepoUrl } from './project-resources.ts'
import { filterProjects, groupProjects, projectGroupPatch, sortProjects } from './project-rows.ts'

/**
 * The title equals the id, so sorting by title in these tests is sorting by id.
 */
const project = (id: string, more: Partial<Project> = {}): Project => ({
  id,
  workspace_id: 'acme',
  title: id,
  status: 'planned',
  created_at: '2026-01-01',
  ...more,
})
const ids = (projects: readonly Project[]) => projects.map(({ id }) => id).join(' ')

it('filters by every kind of value at once, and by nothing that is not chosen', () => {
  const led = { lead_type: 'member', lead_id: 'mira' } as const
  const projects = [
    project('App', { ...led, priority: 'high' }),
    project('Apps', { priority: 'high', status: 'paused' }),
    project('Site', led),
    project('Old app', { ...led, archived_at: '2026-01-01' }),
  ]
  const shown = (scope: 'active' | 'mine' | 'archived', search = '', filters = {}) =>
    ids(
      filterProjects(projects, {
        scope,
        userId: 'mira',
        search,
        filters: { statuses: [], priorities: [], leads: [], ...filters },
      }),
    )
  expect(shown('active')).toBe('App Apps Site')
  expect(shown('mine')).toBe('App Site')
  // Both sides are lower-cased, so APP finds Old app, while the archived scope keeps App and Apps
  // out.
  expect(shown('archived', 'APP')).toBe('Old app')
  expect(shown('active', 'app', { priorities: ['high'], statuses: ['planned', 'paused'] })).toBe('App Apps')
  // Site has no priority and is matched by the value none. App has the same lead but drops out for
  // its high priority.
  expect(shown('active', '', { priorities: ['none'], leads: ['member:mira'] })).toBe('Site')
})

// Ties come in title order in both directions, so the undated c and d stay last as c d whether due
// dates rise or fall. For progress, a has 1 of 2 issues done, which is 50 percent, and the others
// have 0. The unknown priority of b ranks after low.
it.each([
  ['due_date', 'asc', 'b a c d'],
  ['due_date', 'desc', 'a b c d'],
  ['progress', 'asc', 'b c d a'],
  ['progress', 'desc', 'a b c d'],
  ['priority', 'asc', 'c a d b'],
  ['name', 'desc', 'd c b a'],
] as const)('sorts by %s, %s, with the same order among equals', (field, direction, expected) => {
  const projects = [
    project('d', { priority: 'low' }),
    project('a', { due_date: '2026-03-02', priority: 'medium', issue_count: 2, done_count: 1 }),
    project('c', { priority: 'urgent' }),
    project('b', { due_date: '2026-02-03', priority: 'from a newer server' }),
  ]
  expect(ids(sortProjects(projects, field, direction))).toBe(expected)
})

// The folder of lost has the key deleted, which is not among the requested columns, so it joins
// loose, which has no folder at all.
it('keeps projects of a folder that is gone on the board, among those without one', () => {
  const projects = [project('filed'), project('lost'), project('loose')]
  const folders = new Map(Object.entries({ filed: 'f', lost: 'deleted' }))
  expect(groupProjects(projects, 'folder', ['f', 'none'], folders).map((group) => ids(group.projects))).toEqual([
    'filed',
    'lost loose',
  ])
  expect(projectGroupPatch('lead', 'agent:fern')).toEqual({ lead_type: 'agent', lead_id: 'fern' })
  expect(projectGroupPatch('lead', 'none')).toEqual({ lead_type: null, lead_id: null })
})

describe('who may decide who sees a project', () => {
  // The two objects differ only in visibility, so that alone makes the lead's rights differ
  // between the second and third rows.
  const open = { visibility: 'workspace', lead_type: 'member', lead_id: 'lead' } as const
  const closed = { ...open, visibility: 'private' } as const
  it.each([
    ['an admin', open, 'boss', 'admin', null, true, true],
    ['the lead of an open project', open, 'lead', 'member', null, false, true],
    ['the lead of a private project', closed, 'lead', 'member', null, true, true],
    ['the lead, where the server names somebody else', closed, 'lead', 'member', 'other', false, false],
    ['anybody else', closed, 'other', 'member', null, false, false],
    ['a guest who leads it', closed, 'lead', 'guest', 'lead', false, false],
    ['nobody', closed, null, 'member', null, false, false],
  ] as const)('%s', (_who, shown, userId, role, managerId, manages, changesLead) => {
    expect(canManageProjectAccess(shown, userId, role, managerId)).toBe(manages)
    expect(canChangeProjectLead(shown, userId, role, managerId)).toBe(changesLead)
  })
})

it('works out progress for servers that only count issues', () => {
  // Two of three is 66.67 percent, rounded down to 66.
  expect(getProjectProgress({ issue_count: 3, done_count: 2 })).toMatchObject({ scope: 3, completed: 2, percent: 66 })
  // One done issue out of none is capped at 0 completed, and the percentage is 0 without a
  // division by zero.
  expect(getProjectProgress({ issue_count: 0, done_count: 1 })).toMatchObject({ completed: 0, percent: 0 })
})

// The short form needs text on both sides of the first colon. In host:user@path the at sign is at
// index 9, after the colon at 4, so it is refused.
it.each([
  ['https://code.example/a/b', true],
  ['git@code.example:a/b.git', true],
  ['host:path', true],
  ['host:', false],
  [':path', false],
  ['host:a path', false],
  ['a/b', false],
  ['host:user@path', false],
])('takes %s for a repository: %s', (text, expected) => expect(looksLikeRepoUrl(text)).toBe(expected))
