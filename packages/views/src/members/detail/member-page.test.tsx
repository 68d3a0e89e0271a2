/*
 * Runs the member page in a browser against stubbed server answers. The tests cover the relation
 * and the filters that are counted and reset with it, a failed load with a retry, and an unknown
 * member. `open` renders the page with empty answers for issues and properties, so a test only
 * supplies what differs.
 */
import '@quorvel/ui/styles.css'
import { actorIssuesViewStore } from '@quorvel/core/issues/stores/actor-issues-view-store.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { serveDirectory } from '../../actors/actors.test-support.tsx'
import { crew, show, type Workspace } from '../../issues/pickers/pickers.test-support.tsx'
import { MemberDetailPage } from '../screens/member-detail.tsx'

// The checks for the e-mail address and the agent's link read the sidebar, so each test starts
// with the same wide window.
beforeEach(() => page.viewport(1280, 800))

/**
 * The entries of `server` are spread last, so a test can replace a default answer or add one, as
 * the failed load does with `listMembers`.
 */
const open = (userId: string, server: Workspace['server'] = {}) =>
  show(
    <div className="h-screen">
      <MemberDetailPage userId={userId} />
    </div>,
    {
      server: {
        // Without rows, the view ends in its empty state, whose title tells which relation is in
        // force.
        listIssueTableFacets: async () => ({ facets: [], total: 0 }),
        listIssueTableRows: async () => ({ rows: [], total: 0, next_cursor: null }),
        getChildIssueProgress: async () => ({ progress: [] }),
        listWakeupSummaries: async () => [],
        listProperties: async () => ({ properties: [] }),
        ...server,
      },
    },
  )

it('counts another relation as a filter, and goes back to the first one', async () => {
  await open('priya')
  await expect.element(page.getByText('priya@acme.example')).toBeVisible()
  await expect.element(page.getByRole('link', { name: /Otis/ })).toBeVisible()
  await expect.element(page.getByText('No assigned issues')).toBeVisible()

  await page.getByRole('button', { name: 'Filter', exact: true }).click()
  // The entry's name includes the current relation, so this also checks that the page starts with
  // the assigned issues.
  await page.getByRole('menuitem', { name: 'Relation Assigned' }).click()
  await page.getByRole('menuitemradio', { name: 'Created' }).click()
  await expect.element(page.getByRole('button', { name: 'Filter: 1 active' })).toBeVisible()
  await expect.element(page.getByText('No created issues')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Reset' }).click()
  await expect.element(page.getByText('No assigned issues')).toBeVisible()
  // The title comes from what is rendered; this checks that the reset has reached the store as
  // well.
  expect(actorIssuesViewStore.getState().scope).toBe('assigned')
})

it('keeps the filters when the relation changes, and resets them together', async () => {
  await open('priya')
  await page.getByRole('button', { name: 'Filter', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Priority' }).click()
  await page.getByRole('menuitemcheckbox', { name: 'High' }).click()
  await page.getByRole('menuitem', { name: 'Relation Assigned' }).click()
  await page.getByRole('menuitemradio', { name: 'Created' }).click()
  // One for the priority and one for the relation. The priority survives the change because the
  // surface's key is built with `assigned` for either relation.
  await expect.element(page.getByRole('button', { name: 'Filter: 2 active' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Reset' }).click()
  // Without `exact`, a name such as `Filter: 2 active` would match too, and the check would pass
  // before the reset.
  await expect.element(page.getByRole('button', { name: 'Filter', exact: true })).toBeVisible()
})

it('offers to try again if the members could not be loaded', async () => {
  const { client } = await open('priya', { listMembers: () => Promise.reject(new Error('offline')) })
  // Puts the query back to its state before any data and, since the page uses it, fetches again.
  // With members left in the cache, the page would go on showing the member in place of the error.
  await client.resetQueries({ queryKey: workspaceKeys.members('acme') })
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not load the members')
  // The answer has to change before the click, because the button starts the new request at once.
  serveDirectory(crew)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('priya@acme.example')).toBeVisible()
})

it('says that a member is not there', async () => {
  // The list loads but has nobody with this id, which is a different state from a failed load.
  await open('nobody')
  await expect.element(page.getByText('Member not found')).toBeVisible()
  await expect
    .element(page.getByRole('link', { name: 'Members' }))
    .toHaveAttribute('href', expect.stringContaining('/settings?tab=members'))
})
