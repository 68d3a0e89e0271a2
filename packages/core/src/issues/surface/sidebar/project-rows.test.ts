/*
 * Checks how folders and projects are arranged into rows, by name and in a manual order, and that
 * the folder picker follows the same order.
 */
import { expect, it } from 'vitest'
import type { Project } from '../../../types/project.ts'
import { NO_PROJECT_ORDER_ID, sidebarFolderOrder, sidebarProjectRows } from './project-rows.ts'

const project = (id: string): Project => ({
  id,
  workspace_id: 'ws',
  title: id,
  status: 'planned',
  created_at: '2026-01-01',
})
const folders = ['web', 'apps', 'empty', 'old'].map((id) => ({ id, name: id }))
/**
 * "old" holds only a project that isn't shown, so its row is hidden, while "empty" holds none and
 * stays. "stray" points to a folder that isn't in the list, so it appears as a top-level project.
 */
const folderOf = new Map([
  ['site', 'web'],
  ['ios', 'apps'],
  ['shop', 'web'],
  ['archived', 'old'],
  ['stray', 'deleted folder'],
])
const shown = ['shop', 'zeta', 'site', 'ios', 'stray'].map(project)

it.each([
  {
    when: 'sorted by name',
    isManual: false,
    order: ['zeta', 'web'],
    rows: [NO_PROJECT_ORDER_ID, 'apps(ios)', 'empty()', 'web(shop,site)', 'zeta', 'stray'],
  },
  {
    when: 'in an empty manual order',
    order: [],
    rows: [NO_PROJECT_ORDER_ID, 'apps(ios)', 'empty()', 'web(shop,site)', 'zeta', 'stray'],
  },
  {
    // Items created after the order was saved: folders are placed first, projects last.
    when: 'in a manual order that knows some',
    order: ['stray', 'gone', 'web', NO_PROJECT_ORDER_ID],
    rows: ['apps(ios)', 'empty()', 'stray', 'web(shop,site)', NO_PROJECT_ORDER_ID, 'zeta'],
  },
  {
    when: 'without the row for no project',
    showNoProject: false,
    order: ['zeta'],
    rows: ['apps(ios)', 'empty()', 'web(shop,site)', 'zeta', 'stray'],
  },
])('lists folders and projects $when', ({ isManual = true, showNoProject = true, order, rows }) => {
  const ordering = isManual ? 'manual' : 'name'
  // In the partly known order, "apps" and "empty" get places 1 - 6 = -5 and 2 - 6 = -4, the known
  // rows 0, 2 and 3, and "zeta" 4 + 4 = 8.
  const listed = sidebarProjectRows(shown, folders, folderOf, { ordering, showNoProject }, order)
  expect(
    listed.map((row) => (row.kind === 'folder' ? `${row.id}(${row.projects.map(({ id }) => id).join()})` : row.id)),
  ).toEqual(rows)
})

// The picker also offers "old", which the rows leave out.
it('offers all folders in the same order', () => {
  const idsOf = (ordering: 'manual' | 'name') =>
    sidebarFolderOrder(folders, { ordering }, ['zeta', 'web', 'old']).map(({ id }) => id)
  expect(idsOf('manual')).toEqual(['apps', 'empty', 'web', 'old'])
  expect(idsOf('name')).toEqual(['apps', 'empty', 'old', 'web'])
})
