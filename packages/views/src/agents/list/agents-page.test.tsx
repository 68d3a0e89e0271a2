/*
 * Tests the agents page in a browser, with the server replaced by functions that each test can
 * override. The tests follow the page from the outside, through roles, names and visible texts,
 * and look at the recorded requests where the screen can't show what was sent. They cover a batch
 * change that partly fails, the menu items for different rights, and the page's states for a
 * failed and an empty list.
 */
import '@quorvel/ui/styles.css'
import { useAgentsViewStore } from '@quorvel/core/agents/agents-view-store.ts'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { crew, show } from '../../issues/pickers/pickers.test-support.tsx'
import { AgentsPage } from './agents-page.tsx'

// A fixed size keeps the layout the same, whatever the browser's default is.
beforeEach(() => page.viewport(1280, 800))
// The store lives outside the components and so outlasts a test. A scope or search left by one
// test could hide rows from the next.
beforeEach(() => {
  useAgentsViewStore.getState().setScope('all')
  useAgentsViewStore.getState().setSearch('')
})

/**
 * `server` is spread last, so that a test's own functions replace the defaults. The toaster is
 * rendered too, because failures of a batch appear as toasts.
 */
const open = (server: object = {}, agents: Agent[] = crew.agents) =>
  show(
    <>
      <div style={{ height: 600 }}>
        <AgentsPage />
      </div>
      <Toaster />
    </>,
    { agents, server: { listAgentActivity: async () => [], listAgents: async () => agents, ...server } },
  )
const toolbar = () => page.getByRole('toolbar')

it('sets the access of one’s own agents only, and tells of each failure once', async () => {
  // Only "idle" is refused, so the batch of two ends with one success and one failure.
  const updateAgent = vi.fn(async (id: string, _changes: object) => {
    if (id === 'idle') throw new ApiError('Idle is being moved.', 409, 'Conflict')
  })
  await open({ updateAgent })
  await expect.element(page.getByRole('row', { name: /Otis/ })).toBeVisible()
  for (const name of ['Fern', 'Idle', 'Otis']) await page.getByRole('checkbox', { name }).click()
  await toolbar().getByRole('button', { name: 'Set access' }).click()
  const dialog = page.getByRole('dialog')
  // Three agents are selected, but one of them, Otis, belongs to someone else, which gives 2 and
  // 1.
  await expect.element(dialog).toHaveTextContent('Applies to 2 agents of yours. 1 agent of others is left as it is.')
  const confirm = dialog.getByRole('button', { name: 'Set access' })
  await expect.element(confirm).toBeDisabled()
  await dialog.getByRole('radio', { name: 'Specific people' }).click()
  // Nobody is picked yet, so the choice is incomplete and can't be confirmed.
  await expect.element(confirm).toBeDisabled()
  await dialog.getByRole('radio', { name: 'Only the owner' }).click()
  await confirm.click()
  // The first toast carries the server's message for the failed agent, the second one the counts
  // of the whole batch.
  await expect.element(page.getByText('Idle is being moved.')).toBeVisible()
  await expect.element(page.getByText('Access set: 1. Failed: 1.')).toBeVisible()
  const change = { permission_mode: 'private', invocation_targets: [] }
  // Sorted by ID, so that the test doesn't depend on the order of the requests. The missing call
  // for Otis proves that the agent of someone else was left out.
  expect(updateAgent.mock.calls.toSorted(([one], [other]) => one.localeCompare(other))).toEqual([
    ['fern', change],
    ['idle', change],
  ])
  // The selection is cleared in spite of the failure, and the toolbar goes with it.
  await expect.element(toolbar()).not.toBeInTheDocument()
})

it('offers in the menu what the viewer may do with the agent', async () => {
  const agents = [...crew.agents, { ...crew.agents[0]!, id: 'old', name: 'Old', archived_at: '2026-01-01T00:00:00Z' }]
  // Calls `show` directly, because `open` has no parameter for the viewer and this test needs a
  // particular one.
  await show(
    <div style={{ height: 600 }}>
      <AgentsPage />
    </div>,
    { userId: 'priya', agents, server: { listAgentActivity: async () => [], listAgents: async () => agents } },
  )
  // Reads the texts before it closes the menu, because the elements are removed with it. It then
  // waits until the menu is gone, so that the next call can't read the items of the previous one.
  const itemsOf = async (name: RegExp) => {
    await page.getByRole('row', { name }).click({ button: 'right' })
    await expect.element(page.getByRole('menu')).toBeVisible()
    const items = page.getByRole('menuitem').elements()
    const texts = items.map((item) => item.textContent)
    await userEvent.keyboard('{Escape}')
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
    return texts
  }
  // The viewer may manage Otis but not Fern, so only the second menu ends with "Archive".
  expect(await itemsOf(/Fern/)).toEqual(['Open in new tab', 'Settings', 'Duplicate'])
  expect(await itemsOf(/Otis/)).toEqual(['Open in new tab', 'Settings', 'Duplicate', 'Archive'])
})

it('shows a failed list as a failure, and a workspace without agents the first steps', async () => {
  const listAgents = vi.fn(async (): Promise<Agent[]> => [])
  const { client } = await open({ listAgents }, [])
  await expect.element(page.getByRole('list', { name: 'First steps' })).toBeVisible()
  // Rejects a single call. The retry below gets the default answer again, an empty list, and so
  // leads back to the first steps.
  listAgents.mockRejectedValueOnce(new ApiError('Down for repairs.', 503, 'Unavailable'))
  // Drops the cached list before loading it again. With a mere refetch the earlier empty list
  // would still be in the cache when the request fails.
  await client.resetQueries({ queryKey: ['workspaces', 'acme', 'agents'] })
  await expect.element(page.getByRole('alert')).toHaveTextContent('Down for repairs.')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('list', { name: 'First steps' })).toBeVisible()
})
