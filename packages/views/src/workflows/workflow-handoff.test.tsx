/*
 * Checks in a real browser that a move to a column with an agent asks first, and that the right
 * update is written afterwards. Most tests call `move`, which renders a status picker beside the
 * modal registry, sets the preview response and picks "In progress". They then answer the dialog
 * and compare the calls of the returned spy. Others open the modal through its store or render the
 * project's workflow sheet. The fixtures belong together: the issue, the workflow and the answer
 * all use the same project, statuses and agents.
 */
import '@quorvel/ui/styles.css'
import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { page, userEvent } from 'vitest/browser'
import { afterEach, expect, it, vi } from 'vitest'
import { confirmOrWrite } from '../issues/actions/confirm-or-write.ts'
import { useRunRules } from '../issues/actions/use-run-rules.ts'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { StatusPicker, type StatusPatch } from '../issues/pickers/status-picker.tsx'
import { ModalRegistry } from '../modals/modal-registry.tsx'
import { useModalStore } from '../modals/modal-store.ts'
import { ProjectWorkflowSheet } from './project-workflow-sheet.tsx'

const issue = makeIssue({ id: 'i', identifier: 'QRV-7', status: 'todo', project_id: 'app' })
/**
 * Only "in_progress" has an agent as its handler, so moving there is what can bring a new
 * assignee.
 */
const workflows = [
  {
    id: 'w',
    name: 'Ship',
    project_ids: ['app'],
    steps: ['todo', 'in_progress'].map((status_key) => ({
      status_key,
      handler: { type: status_key === 'todo' ? 'none' : 'agent', id: 'fern' },
      instructions: '',
    })),
  },
]
/**
 * The default response: Atlas has a running task, and Fern takes over. Tests spread it and replace
 * single fields. The run began 150 minutes ago, which is 2.5 hours and is shown as "2 hours".
 */
const answer = {
  handoff: true,
  from_status: 'todo',
  to_status: 'in_progress',
  workflow_name: 'Ship',
  handler_type: 'agent',
  handler_id: 'fern',
  previous_assignee_type: 'agent',
  previous_assignee_id: 'atlas',
  previous_runs: [{ status: 'running', started_at: new Date(Date.now() - 150 * 60_000).toISOString() }],
  brief: 'Run the tests',
}

// The store lives outside React, so a modal left open would otherwise appear in the next test.
afterEach(() => useModalStore.setState({ modal: null, data: undefined }))

/**
 * A component of its own because `useRunRules` is a hook. `onUpdate` is what `confirmOrWrite` gets
 * for writing, so a call to it means that the move went through.
 */
function Status({ onUpdate }: { onUpdate: (updates: object) => void }) {
  const rules = useRunRules()
  const change = (updates: StatusPatch) => confirmOrWrite([issue], updates, rules, onUpdate)
  return <StatusPicker status="todo" projectId="app" onUpdate={change} />
}

/** Moves an issue to "In progress", where the agent Fern is assigned. */
async function move(preview: () => Promise<unknown>) {
  // Returned while the dialog may still be waiting for its preview, so callers have to wait for
  // what they expect to see.
  const onUpdate = vi.fn()
  await show(
    <>
      <Status onUpdate={onUpdate} />
      <ModalRegistry />
    </>,
    { workflows, projects: [{ id: 'app', title: 'App', workflow_id: 'w' }] },
  )
  // Set before the clicks, because choosing the status is what requests the preview.
  useFakeApi({ previewWorkflowHandoff: preview, getBaseUrl: () => location.origin })
  await page.getByRole('button', { name: 'To do' }).click()
  await page.getByRole('option', { name: 'In progress' }).click()
  return onUpdate
}
/**
 * A locator searches only when it is used, so it can be defined before there is a dialog.
 */
const confirm = page.getByRole('button', { name: 'Move to In progress' })
const status = 'in_progress'

it('asks first, and stops the runs of whoever had the issue', async () => {
  const onUpdate = await move(() => Promise.resolve(answer))
  await expect.element(page.getByText('Atlas is still working: 2 hours')).toBeVisible()
  await page.getByRole('button', { name: 'What Fern is told' }).click()
  await expect.element(page.getByText('Run the tests')).toBeVisible()
  // Reading the brief must not count as an answer.
  expect(onUpdate).not.toHaveBeenCalled()
  await confirm.click()
  // Compares the whole list of calls, so a second write would fail, too. The checkbox wasn't
  // touched: stopping the runs is the default.
  expect(onUpdate.mock.calls).toEqual([[{ status, stop_previous_assignee_runs: true }]])
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

// The delays lie on both sides of the dialog's 150 ms of patience. With 0, it opens with the
// answer already there. With 400, it opens while still waiting, and the content changes about 250
// ms later.
it.each([0, 400])('begins on the button that confirms, also when the preview takes %d ms', async (delay) => {
  await move(() => new Promise((resolve) => setTimeout(() => resolve(answer), delay)))
  await expect.element(page.getByText(/Atlas is still working/)).toBeVisible()
  await expect.element(confirm).toHaveFocus()
})

it('leaves the runs if that is wished, and everything if it is cancelled', async () => {
  const queued = { ...answer, previous_runs: [{ status: 'queued', started_at: '' }] }
  const onUpdate = await move(() => Promise.resolve(queued))
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(onUpdate).not.toHaveBeenCalled()

  await page.getByRole('button', { name: 'To do' }).click()
  await page.getByRole('option', { name: 'In progress' }).click()
  await page.getByRole('checkbox', { name: 'Stop this run' }).click()
  await confirm.click()
  // `toEqual` ignores undefined properties, so this holds whether the stop flag is left out or
  // undefined, but not if it is true.
  expect(onUpdate.mock.calls).toEqual([[{ status }]])
})

it('never stops the run of an agent that keeps the issue', async () => {
  // Now the previous assignee and the handler are the same agent, while the run is still listed as
  // running.
  const onUpdate = await move(() => Promise.resolve({ ...answer, previous_assignee_id: 'fern' }))
  await expect.element(page.getByText('stays the assignee')).toBeVisible()
  // `elements()` looks once and doesn't wait. The text above has to be visible first, or the list
  // would be empty simply because the dialog isn't open yet.
  expect(page.getByRole('checkbox').elements()).toEqual([])
  await confirm.click()
  expect(onUpdate.mock.calls).toEqual([[{ status }]])
})

it('moves on unasked when nobody gets the issue after all', async () => {
  const onUpdate = await move(() => Promise.resolve({ ...answer, handoff: false }))
  // The dialog confirms from an effect once the response is there, so the call has to be waited
  // for.
  await vi.waitFor(() => expect(onUpdate.mock.calls).toEqual([[{ status }]]))
  expect(page.getByRole('button', { name: 'Cancel' }).elements()).toEqual([])
})

it('asks for the next move of an issue, even if an earlier one needed no question', async () => {
  const write = vi.fn()
  // The first preview needs no question, and later ones do. Both moves have the same issue and
  // status, so the second can find the first response in the cache.
  const previewWorkflowHandoff = vi
    .fn()
    .mockResolvedValueOnce({ ...answer, handoff: false })
    .mockResolvedValue(answer)
  await show(<ModalRegistry />, { server: { previewWorkflowHandoff } })
  const open = () => useModalStore.getState().open('issue-workflow-handoff', { issues: [issue], status, write })
  open()
  await vi.waitFor(() => expect(write).toHaveBeenCalled())
  open()
  await expect.element(confirm).toHaveFocus()
  // Still one call: the second opening didn't act on the cached `handoff: false`.
  expect(write).toHaveBeenCalledOnce()
})

it('counts the issues that keep their assignee, too, because they also move', async () => {
  await show(<ModalRegistry />, { server: { previewWorkflowHandoff: async () => answer } })
  // One issue is asked about, but three move, and the heading has to show the three.
  useModalStore.getState().open('issue-workflow-handoff', { issues: [issue], count: 3, status, write: vi.fn() })
  await expect.element(page.getByRole('heading', { name: 'Move 3 issues to In progress?' })).toBeVisible()
})

it('isn’t confirmed by an Enter that was pressed before it could be read', async () => {
  // Stops the clock that `performance.now` reads, so no time seems to pass before the first Enter.
  // Timers still run normally.
  const now = vi.spyOn(performance, 'now').mockReturnValue(5000)
  const onUpdate = await move(() => Promise.resolve(answer))
  await expect.element(page.getByText(/Atlas is still working/)).toBeVisible()
  await expect.element(confirm).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(onUpdate).not.toHaveBeenCalled()
  // By this clock, 300 ms have now passed, and the same key confirms.
  now.mockReturnValue(5300)
  await userEvent.keyboard('{Enter}')
  expect(onUpdate).toHaveBeenCalledOnce()
  now.mockRestore()
})

it('says when it can’t find out, and lets nothing through', async () => {
  // After a failure there is no `data`, and the dialog treats everything except an explicit
  // `handoff: false` as a reason to ask.
  const onUpdate = await move(() => Promise.reject(new Error('refused')))
  await expect.element(page.getByText('Could not find out who gets the issue.')).toBeVisible()
  await expect.element(confirm).toBeDisabled()
  expect(onUpdate).not.toHaveBeenCalled()
})

it('keeps the instructions of a column while another one is open, and asks before it switches the workflow', async () => {
  const project = { id: 'app', title: 'App', workflow_id: 'w' } as Project
  await show(<ProjectWorkflowSheet open onOpenChange={() => {}} project={project} />, {
    workflows: [...workflows, { id: 'other', name: 'Other', project_ids: [], steps: [] }],
    projects: [project],
  })
  const column = page.getByRole('button', { name: /^In progress/ })
  // Not tied to a column: it finds the text field of whichever column is open at that moment.
  const instructions = page.getByRole('textbox')
  await column.click()
  await instructions.click()
  await userEvent.keyboard('Run the tests')
  // Opens another column and returns without clicking Save, so the text has to survive as a draft.
  await page.getByRole('button', { name: /^To do/ }).click()
  await column.click()
  await expect.element(instructions).toHaveValue('Run the tests')
  await page.getByRole('button', { name: 'Switch workflow' }).click()
  await page.getByRole('menuitem', { name: /^Other/ }).click()
  // Declining the switch must leave the typed text as it was.
  await page.getByRole('button', { name: 'Keep editing' }).click()
  await expect.element(instructions).toHaveValue('Run the tests')
})
