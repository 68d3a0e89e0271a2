import { getIssueSurfaceViewStore } from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '@quorvel/ui/styles.css'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { signInAs } from '../../testing/sign-in-as.ts'
import { testCache } from '../../testing/test-cache.ts'
import { IssueSurface } from './issue-surface.tsx'
import { prefetchIssues } from './prefetch-issues.ts'

const scope = { type: 'workspace', actorKind: 'all' } as const
/**
 * Not a built-in status, so its column is known only after the status list has loaded.
 */
const custom = { id: 's', key: 'tasting', name: 'Tasting', category: 'started', position: 9, is_system: false }

const serve = () =>
  useFakeApi({
    listIssueStatuses: vi.fn(async () => ({ statuses: [custom], total: 1 })),
    listMembers: async () => [{ user_id: 'u1', role: 'member' }],
    listProjects: async () => ({ projects: [], total: 0 }),
    listIssueWorkflows: async () => ({ workflows: [] }),
    listWakeupSummaries: async () => [],
    getChildIssueProgress: async () => ({ progress: [] }),
    listIssueViews: async () => [],
    listIssueTableFacets: vi.fn(async () => ({ facets: [], total: 1 })),
    listIssueTableRows: vi.fn(async ({ group_key }: IssueTablePageRequest) => {
      if (isAway) throw new Error('away')
      // Never settles, which keeps this one column loading for the rest of the test.
      if (group_key === slowGroup) await new Promise(() => {})
      return {
        rows: group_key === 'status:todo' ? [{ issue: makeIssue({ title: 'Bread' }), direct_child_count: 0 }] : [],
        total: 0,
        next_cursor: null,
        query_fingerprint: 'f',
        group_key,
        parent_id: null,
      }
    }),
  })

let isAway = false
let slowGroup: string | undefined
let api: ReturnType<typeof serve>
const sent = () =>
  [api.listIssueStatuses, api.listIssueTableFacets, api.listIssueTableRows].map(({ mock }) => mock.calls.length)

beforeEach(() => {
  setCurrentWorkspace('acme', 'acme')
  signInAs('u1')
  // New mocks for each test, so the counts in `sent` start at zero.
  api = serve()
})

const open = (client: ReturnType<typeof testCache>) =>
  render(
    <InWindow client={client}>
      <div className="flex h-screen flex-col">
        <IssueSurface scope={scope} modes={['board', 'list']} />
      </div>
    </InWindow>,
  )

it('loads all that the page then asks for, with the filters that it was left with', async () => {
  // If the prefetch ignored these settings, the page would ask with a different query and the
  // counts compared below would rise.
  getIssueSurfaceViewStore('workspace:all').setState({ priorityFilters: ['high'], hiddenStatuses: ['done'] })
  const client = testCache()
  await prefetchIssues(client, 'acme', scope)
  const before = sent()
  // The number of row requests depends on how many columns are visible, so it is left open here
  // and only compared once the page has opened.
  expect(before).toEqual([1, 1, expect.any(Number)])
  await open(client)
  await expect.element(page.getByText('Bread')).toBeVisible()
  expect(sent()).toEqual(before)
})

it('lets the page show what has arrived while a column still loads', async () => {
  const client = testCache()
  slowGroup = 'status:tasting'
  onTestFinished(() => void (slowGroup = undefined))
  void prefetchIssues(client, 'acme', scope)
  // The one request still open is that of the slow column. Awaiting `prefetchIssues` itself would
  // never end here.
  await vi.waitFor(() => expect(client.isFetching()).toBe(1))
  await open(client)
  await expect.element(page.getByText('Bread')).toBeVisible()
})

it('asks the same workspace to the end, even if the window has switched to another one', async () => {
  const asked = new Set<string | null>()
  // Taken before the override, so that the wrapper doesn't call itself.
  const respond = api.listIssueTableRows.getMockImplementation()!
  api.listIssueTableRows.mockImplementation((request) => {
    asked.add(getRequestWorkspace().slug)
    return respond(request)
  })
  const loading = prefetchIssues(testCache(), 'acme', scope)
  // Switches before the status list has arrived. `prefetchIssues` then finds another workspace
  // current and skips its second round of rows.
  setCurrentWorkspace('other', 'other')
  await loading
  expect([...asked]).toEqual(['acme'])
})

it('leaves no failure to the page', async () => {
  const client = testCache()
  isAway = true
  // Resolves although the row requests fail. The failed entries are dropped from the cache, so the
  // page asks anew instead of showing their error.
  await prefetchIssues(client, 'acme', scope)
  isAway = false
  await open(client)
  await expect.element(page.getByText('Bread')).toBeVisible()
})
