/*
 * Checks which statuses the picker offers for each kind of `projectId`, and how one is selected by
 * keyboard or a duplicate's original is reached. All tests share one workspace with a default
 * workflow, a second workflow used by the project "app", and a custom status.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { builtInStatuses, show } from './pickers.test-support.tsx'
import { StatusPicker } from './status-picker.tsx'

const none = { type: 'none' }
const step = (status_key: string, handler: unknown = none) => ({ status_key, handler, instructions: '' })
/**
 * Archived, so it is missing from `builtInNames`, yet the workflow "ship" still has a step for it
 * and therefore offers it.
 */
const custom = {
  id: 'qa',
  key: 'qa',
  name: 'Quality',
  category: 'started' as const,
  is_system: false,
  position: 9,
  archived_at: '2026-01-01',
}
const workspace = {
  statuses: [...builtInStatuses, custom],
  workflows: [
    { id: 'default', name: 'Default', is_default: true, steps: [step('todo'), step('in_progress'), step('done')] },
    { id: 'ship', name: 'Ship', steps: [step('done'), step('qa'), step('todo', { type: 'agent', id: 'fern' })] },
  ],
  projects: [
    { id: 'app', title: 'App', workflow_id: 'ship' },
    { id: 'plain', title: 'Plain' },
  ],
}
/**
 * Reads the full text of each row, including the emoji avatar and the handoff sentence meant for
 * screen readers.
 */
const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map(({ textContent }) => textContent)
const builtInNames = ['Backlog', 'To do', 'In progress', 'In review', 'Blocked', 'Done', 'Cancelled']

// The default workflow has three steps, but "In review" is offered as a fourth row because the
// issue already has it. The project "app" doesn't offer it. The seven built-in statuses alone stay
// below the search threshold.
it.each([
  { where: 'issues of several projects', projectId: undefined, search: false, offered: builtInNames },
  { where: 'a project without a workflow of its own', projectId: 'plain', search: false, offered: builtInNames },
  {
    where: 'no project, which keeps the status it has',
    projectId: null,
    search: true,
    offered: ['To do', 'In progress', 'In review', 'Done'],
  },
  {
    where: 'a project with a workflow, in its order',
    projectId: 'app',
    search: true,
    offered: ['Done', 'Quality', 'To do🦊Hands the issue to Fern'],
  },
])('offers the statuses of $where', async ({ projectId, search, offered }) => {
  await show(<StatusPicker status="in_review" projectId={projectId} onUpdate={() => {}} />, workspace)
  await page.getByRole('button', { name: 'In review' }).click()
  await expect.element(page.getByRole('listbox')).toBeVisible()
  expect(rows()).toEqual(offered)
  expect(page.getByRole('combobox').elements()).toHaveLength(search ? 1 : 0)
})

it('searches and changes a status by keyboard', async () => {
  const onUpdate = vi.fn()
  await show(<StatusPicker status="todo" projectId={null} onUpdate={onUpdate} />, workspace)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  // "prog" leaves only "In progress" in the list, so Enter selects it.
  await userEvent.keyboard('prog{Enter}')
  expect(onUpdate.mock.calls).toEqual([[{ status: 'in_progress' }]])
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

it('leads to the original of a duplicate beside the statuses', async () => {
  const onMarkDuplicate = vi.fn()
  await show(
    <StatusPicker status="todo" onUpdate={() => {}} onMarkDuplicate={onMarkDuplicate} isDuplicate />,
    workspace,
  )
  await page.getByRole('button', { name: 'To do' }).click()
  await page.getByRole('button', { name: 'Change the original' }).click()
  expect(onMarkDuplicate).toHaveBeenCalledOnce()
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})
