import '@quorvel/ui/styles.css'
import { actorIssuesViewStore } from '@quorvel/core/issues/stores/actor-issues-view-store.ts'
import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { MemberDetailPage } from '../screens/member-detail.tsx'

beforeEach(() => page.viewport(1280, 800))

const open = (userId: string) =>
  show(
    <div className="h-screen">
      <MemberDetailPage userId={userId} />
    </div>,
    {
      server: {
        listIssueTableFacets: async () => ({ facets: [], total: 0 }),
        listIssueTableRows: async () => ({ rows: [], total: 0, next_cursor: null }),
        getChildIssueProgress: async () => ({ progress: [] }),
        listWakeupSummaries: async () => [],
        listProperties: async () => ({ properties: [] }),
      },
    },
  )

it('counts another relation as a filter, and goes back to the first one', async () => {
  await open('priya')
  await expect.element(page.getByText('priya@acme.example')).toBeVisible()
  await expect.element(page.getByRole('link', { name: /Otis/ })).toBeVisible()
  await expect.element(page.getByText('No assigned issues')).toBeVisible()

  await page.getByRole('button', { name: 'Filter', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Relation Assigned' }).click()
  await page.getByRole('menuitemradio', { name: 'Created' }).click()
  await expect.element(page.getByRole('button', { name: 'Filter: 1 active' })).toBeVisible()
  await expect.element(page.getByText('No created issues')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Reset' }).click()
  await expect.element(page.getByText('No assigned issues')).toBeVisible()
  expect(actorIssuesViewStore.getState().scope).toBe('assigned')
})

it('says that a member is not there', async () => {
  await open('nobody')
  await expect.element(page.getByText('Member not found')).toBeVisible()
  await expect
    .element(page.getByRole('link', { name: 'Members' }))
    .toHaveAttribute('href', expect.stringContaining('/settings?tab=members'))
})
