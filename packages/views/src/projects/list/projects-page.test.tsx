/*
 * Runs the whole projects page in a browser against a fake server, and checks what the user sees
 * and what the server is asked to do. `open` renders the page with a list of projects and lets a
 * test replace single server calls. The view store outlives a test, so it is reset before each
 * one, and tests that need another layout set it before they call `open`. The stylesheet is loaded
 * because one test measures the layout.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useProjectViewStore } from '@quorvel/core/projects/project-view-store.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { makeMember } from '../../actors/actors.test-support.tsx'
import { show, type Workspace } from '../../issues/pickers/pickers.test-support.tsx'
import { ProjectsPage } from './projects-page.tsx'

/**
 * The title equals the id, so the word that a test looks for on the page is also the id that it
 * expects in server calls.
 */
const project = (id: string, more: Partial<Project> = {}): Project => ({
  id,
  workspace_id: 'acme',
  title: id,
  status: 'planned',
  created_at: '2026-01-01',
  ...more,
})
/**
 * Just one project is paused, so the button `Paused` is sure to belong to Apollo. Vega is
 * archived, to show that such projects are left out.
 */
const projects = [
  project('Apollo', { status: 'paused', priority: 'high' }),
  project('Gemini'),
  project('Vega', { archived_at: '2026-01-01' }),
]

/**
 * A test's own `server` calls are spread after the defaults and win over them. `more` comes last,
 * so a `server` in it would replace the whole object, defaults included.
 */
const open = (server: Workspace['server'] = {}, shown = projects, more: Workspace = {}) =>
  show(
    <div className="flex h-150 flex-col">
      <ProjectsPage />
      <Toaster />
    </div>,
    {
      projects: shown,
      server: {
        listPins: async () => [],
        listProjects: async () => ({ projects: shown, total: shown.length }),
        ...server,
      },
      ...more,
    },
  )
beforeEach(async () => {
  await page.viewport(1280, 800)
  // Takes back the layout, grouping and sorting that the previous test may have set.
  useProjectViewStore.setState(useProjectViewStore.getInitialState())
})

it('takes back a change that the server refuses, and says why', async () => {
  const updateProject = vi.fn(() => Promise.reject(new ApiError('The project is locked', 409, '')))
  await open({ updateProject })
  await page.getByRole('button', { name: 'Paused' }).click()
  await page.getByRole('menuitem', { name: 'Completed' }).click()
  await expect.element(page.getByText('The project is locked')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Paused' })).toBeVisible()
  expect(updateProject).toHaveBeenCalledExactlyOnceWith('Apollo', { status: 'completed' })
  // The error and the old status are already visible at this point, so a plain check without
  // waiting is enough to show that no success message came with them.
  expect(page.getByText('Project “Apollo” completed').elements()).toEqual([])
})

it('archives the selected projects, and keeps the selection if that fails', async () => {
  const archiveProject = vi.fn(async (id: string) => project(id, { archived_at: '2026-01-01' }))
  // Refuses the first call only; later calls use the implementation above.
  archiveProject.mockRejectedValueOnce(new ApiError('Not now', 409, ''))
  await open({ archiveProject, listAutopilots: async () => ({ autopilots: [] }) })
  await page.getByRole('checkbox').first().click()
  const archive = page.getByRole('toolbar').getByRole('button', { name: 'Archive' })
  await archive.click()
  await expect.element(page.getByText('Not now')).toBeVisible()
  await archive.click()
  // The first click ends with the refusal for Apollo, before Gemini is asked for. The second click
  // works without selecting anything again, because the selection was kept, and archives both.
  // That makes three calls, in this order.
  await vi.waitFor(() => expect(archiveProject.mock.calls).toEqual([['Apollo'], ['Apollo'], ['Gemini']]))
  await expect.element(archive).not.toBeInTheDocument()
})

it('fits into the usual window without scrolling sideways', async () => {
  await page.viewport(952, 700) // the window's width without its bar and sidebar
  await open()
  await expect.element(page.getByText('Apollo')).toBeVisible()
  // Finds each element that can scroll sideways and has content wider than its box. Comparing the
  // list itself with an empty one, not just its length, lets a failure show the elements.
  const wide = [...document.querySelectorAll('*')].filter(
    (element) => getComputedStyle(element).overflowX === 'auto' && element.scrollWidth > element.clientWidth,
  )
  expect(wide).toEqual([])
})

it('groups the projects in use on the board', async () => {
  useProjectViewStore.setState({ layout: 'board', groupBy: 'priority' })
  await open()
  const column = (name: string) => page.getByRole('region', { name })
  await expect.element(column('High').getByText('Apollo')).toBeVisible()
  await expect.element(column('No priority').getByText('Gemini')).toBeVisible()
  // Both columns are already visible, so the archived project is missing because it is left out
  // and not because the page is still loading.
  expect(page.getByText('Vega').elements()).toEqual([])
})

it.each(['table', 'board'] as const)('lets guests only look at the %s', async (layout) => {
  useProjectViewStore.setState({ layout })
  await open({}, projects, { userId: 'gwen', members: [makeMember('gwen', { role: 'guest' })] })
  const status = page.getByRole('button', { name: 'Paused' })
  await expect.element(status).toBeVisible()
  // The value stays readable, but an `inert` ancestor keeps it from taking clicks and focus.
  expect(status.element().closest('[inert]')).not.toBeNull()
})

it('offers to archive a project that is completed in the list', async () => {
  const archiveProject = vi.fn(async (id: string) => project(id, { archived_at: '2026-01-01' }))
  await open({ archiveProject, updateProject: async () => {} })
  await page.getByRole('button', { name: 'Paused' }).click()
  await page.getByRole('menuitem', { name: 'Completed' }).click()
  await expect.element(page.getByText('Project “Apollo” completed')).toBeVisible()
  // Without `exact` the name would also match longer button names that contain the word.
  await page.getByRole('button', { name: 'Archive', exact: true }).click()
  await vi.waitFor(() => expect(archiveProject).toHaveBeenCalledExactlyOnceWith('Apollo'))
})

it('keeps the order after the values of a project are changed, until somebody sorts the list', async () => {
  let saved = [project('Apollo'), project('Gemini', { priority: 'high' })]
  const updateProject = async (id: string, patch: Partial<Project>) => {
    // The fake server remembers the patch, so the next `listProjects` returns the changed project
    // as a real one would.
    saved = saved.map((each) => (each.id === id ? { ...each, ...patch, updated_at: '2026-02-01' } : each))
  }
  const listProjects = vi.fn(async () => ({ projects: saved, total: 2 }))
  await open({ updateProject, listProjects }, saved)
  // Reads the titles in the order of the rows. A row with neither name, such as a header, gives
  // null, and the empty array drops it.
  const titles = () =>
    [...document.querySelectorAll('[role=row]')].flatMap((row) => /Apollo|Gemini/.exec(row.textContent) ?? [])
  await page.getByRole('button', { name: 'High' }).click()
  // Forgets the calls of the first load. Otherwise the poll below would be satisfied at once,
  // before the list has been fetched again after the change.
  listProjects.mockClear()
  await page.getByRole('menuitem', { name: 'Low' }).click()
  await expect.poll(() => listProjects.mock.settledResults.length).toBeGreaterThan(0)
  await expect.element(page.getByRole('button', { name: 'Low' })).toBeVisible()
  // Checked after the new list has arrived and the new value is visible, since that is when the
  // rows could jump.
  expect(titles()).toEqual(['Apollo', 'Gemini'])
  await page.getByRole('button', { name: 'Filter' }).click()
  await expect.element(page.getByRole('menu')).toBeVisible()
  expect(titles()).toEqual(['Apollo', 'Gemini'])
  // Changing the sorting is what may reorder the rows: by name, descending, Gemini comes before
  // Apollo.
  useProjectViewStore.setState({ sortField: 'name', sortDirection: 'desc' })
  await expect.poll(titles).toEqual(['Gemini', 'Apollo'])
})

it('tells what projects are for while there are none', async () => {
  const create = page.getByRole('button', { name: 'New project' })
  await open({}, [])
  await expect.element(page.getByText('Give work a shared aim')).toBeVisible()
  // The page offers the button twice while it is empty, so the count is checked instead of a
  // single element.
  await expect.poll(() => create.elements()).toHaveLength(2)
})

it('offers guests no new project, not even while there are none', async () => {
  await open({}, [], { userId: 'gwen', members: [makeMember('gwen', { role: 'guest' })] })
  await expect.element(page.getByText('Give work a shared aim')).toBeVisible()
  // The introduction has to be visible first, because on a page that is still loading the button
  // would be missing for everybody.
  await expect.element(page.getByRole('button', { name: 'New project' })).not.toBeInTheDocument()
})
