/*
 * Renders the issues page in a real browser against a fake server, and checks what belongs to a
 * single view: its scroll position, its unsaved changes and its display options. A test selects a
 * view with `openView`, mounts the page with `open`, then changes the view's store directly or
 * clicks in the page. The `views` array is shared by the tests and isn't reset between them, so a
 * view that one test creates is still listed in the next.
 */
import '@quorvel/ui/styles.css'
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { getIssueSurfaceViewStore } from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { defaultViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import {
  issueViewContainerKey,
  useActiveIssueViewStore,
  WORKSPACE_SCOPE,
} from '@quorvel/core/paths/active-issue-view.ts'
import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import {
  type ScrollEntry,
  type ScrollRestorationAdapter,
  ScrollRestorationProvider,
} from '../../platform/scroll-restoration.tsx'
import { show } from '../pickers/pickers.test-support.tsx'
import IssuesPage from './issues.tsx'

/**
 * The two views differ only in id and name. A difference in scroll position therefore can't come
 * from their filters or layout.
 */
const views: IssueView[] = ['v1', 'v2'].map((id) => ({
  id,
  name: `View ${id}`,
  scope_type: 'workspace',
  scope_id: null,
  scope_variant: null,
  visibility: 'private',
  owner_id: 'mira',
  definition_version: 1,
  query: { priorityFilters: ['high'] },
  display: { viewMode: 'list' },
  revision: 1,
}))
/**
 * Enough rows to overflow the 600 pixel high viewport. `isLoaded` waits for more than 1500 pixels,
 * which 60 rows reach at just over 25 pixels each. The priority matches the filter of both views.
 */
const issues = Array.from({ length: 60 }, () => makeIssue({ priority: 'high' }))
const openView = (id: string) =>
  useActiveIssueViewStore.getState().setActive(issueViewContainerKey('acme', WORKSPACE_SCOPE), id)

const savedOffsets = new Map<string, ScrollEntry>()
const adapter: ScrollRestorationAdapter = {
  get: (key) => savedOffsets.get(key),
  // The offsets are read when the returned cleanup runs, not at registration, so they are the last
  // ones before the scroll root goes away.
  registerScrollRoot: (key, element) => () =>
    savedOffsets.set(key, { top: element.scrollTop, left: element.scrollLeft }),
}

async function open() {
  await page.viewport(1000, 600)
  await show(
    <ScrollRestorationProvider adapter={adapter}>
      <div className="h-screen">
        <IssuesPage />
      </div>
    </ScrollRestorationProvider>,
    {
      server: {
        listIssueViews: async () => views,
        // Adding the view to `views` keeps it in later list responses. Its fixed id makes the new
        // view's store `view:new`.
        createIssueView: async (view: IssueView) => {
          const created = { ...view, id: 'new', owner_id: 'mira', revision: 1 }
          views.push(created)
          return created
        },
        listIssueTableFacets: async () => ({
          facets: [{ kind: 'status', values: [{ key: 'todo', count: issues.length }] }],
          total: issues.length,
        }),
        listIssueTableRows: async ({ group_key }: IssueTablePageRequest) => ({
          rows:
            group_key && group_key !== 'status:todo' ? [] : issues.map((issue) => ({ issue, direct_child_count: 0 })),
          total: issues.length,
          next_cursor: null,
          query_fingerprint: 'f',
          group_key,
          parent_id: null,
        }),
      },
    },
  )
}

beforeEach(() => {
  localStorage.clear()
  savedOffsets.clear()
})

it.each(['list', 'table', 'board'] as const)('opens each view at its own scroll position (%s)', async (viewMode) => {
  // Runs before the page is mounted, so that both views start with the same layout and default
  // state.
  for (const { id } of views) getIssueSurfaceViewStore(`view:${id}`).setState({ ...defaultViewState(), viewMode })
  const scrollers = () => [...document.querySelectorAll('[data-tab-scroll-root]')]
  // Leaves out containers that aren't scrolled, because a board renders some of its columns later.
  const offsets = () => scrollers().flatMap(({ scrollTop, scrollLeft }) => [scrollTop, scrollLeft].filter(Boolean))
  // Scrolling before the rows are there would have no effect, because an element can't scroll
  // beyond its content.
  const isLoaded = () => scrollers().some(({ scrollHeight }) => scrollHeight > 1500)
  openView('v1')
  await open()
  await expect.poll(isLoaded).toBe(true)
  for (const scroller of scrollers()) scroller.scrollTo(200, 400)
  // Read back instead of assuming 200 and 400, because the browser limits each offset to what the
  // container can scroll.
  const left = offsets()
  // Makes sure that something was scrolled. Otherwise the last comparison could pass without any
  // position being restored.
  expect(Math.max(...left)).toBeGreaterThan(100)

  openView('v2')
  await expect.element(page.getByRole('heading', { name: 'View v2' })).toBeVisible()
  await expect.poll(isLoaded).toBe(true)
  // Zero offsets are filtered out, so an empty array means that the second view starts unscrolled
  // and didn't take over the position of the first.
  expect(offsets()).toEqual([])
  openView('v1')
  await expect.element(page.getByRole('heading', { name: 'View v1' })).toBeVisible()
  // Polled, because the heading can be visible before the rows are tall enough to restore the
  // position.
  await expect.poll(offsets).toEqual(left)
})

it('leaves a view as it was saved when its changes are saved as a new view', async () => {
  openView('v1')
  await open()
  await expect.element(page.getByRole('heading', { name: 'View v1' })).toBeVisible()
  const store = getIssueSurfaceViewStore('view:v1')
  store.getState().toggleDueDateFilter('this_week')
  store.getState().setSortBy('title')
  store.getState().toggleListCollapsed('done')
  await page.getByRole('button', { name: 'More ways to save' }).click()
  await page.getByRole('menuitem', { name: 'Save as new view' }).click()
  // The name field shows that the new view has been created and opened, so its store can be read
  // from here on.
  await expect.element(page.getByRole('textbox', { name: 'View name' })).toBeVisible()
  expect(getIssueSurfaceViewStore('view:new').getState()).toMatchObject({
    priorityFilters: ['high'],
    dueDateFilters: ['this_week'],
    sortBy: 'title',
  })
  // Collapsed groups aren't part of a view's definition.
  expect(store.getState()).toMatchObject({
    priorityFilters: ['high'],
    dueDateFilters: [],
    sortBy: 'updated_at',
    listCollapsedStatuses: ['done'],
  })
})

it('leaves the open display options where they are when a changed view can be saved', async () => {
  openView('v1')
  await open()
  // Without `exact`, the name would also match the button "More ways to save".
  const save = page.getByRole('button', { name: 'Save', exact: true })
  const options = page.getByRole('button', { name: 'Display options' })
  await expect.element(options).toBeVisible()
  await expect.element(save).not.toBeInTheDocument()
  // Measured while the Save button is absent, to compare with the position after it appears.
  const { left } = options.element().getBoundingClientRect()
  getIssueSurfaceViewStore('view:v1').getState().setSortBy('title')
  await expect.element(save).toBeVisible()
  expect(options.element().getBoundingClientRect().left).toBe(left)
})

it('lists the hidden statuses only if the chosen columns leave their issues out', async () => {
  openView('v1')
  await open()
  await expect.element(page.getByRole('heading', { name: 'View v1' })).toBeVisible()
  const store = getIssueSurfaceViewStore('view:v1')
  store.setState({ ...defaultViewState(), viewMode: 'board', hiddenStatuses: ['done'] })
  await page.getByRole('button', { name: 'Display options' }).click()
  const hidden = page.getByRole('group', { name: 'Hidden statuses' })
  await expect.element(hidden).toBeVisible()
  // The columns are now assignees, so they no longer leave out the issues of a hidden status.
  store.getState().setGrouping('assignee')
  await expect.element(hidden).not.toBeInTheDocument()
  // The grouping is still `assignee`, so it is the swimlane layout alone that brings the group
  // back.
  store.getState().setViewMode('swimlane')
  await expect.element(hidden).toBeVisible()
})
