/*
 * Runs the rename, run and delete dialogs in a real browser page against a fake API. Each test
 * sets `refusal` to choose whether writes succeed, renders a dialog through `show`, acts as a user
 * would, and then checks what was sent, what the page says and how often the dialog asked to
 * close. `written`, `onClose` and `refusal` are shared by the tests, so they are reset before each
 * one.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show as showInWorkspace } from '../pickers/pickers.test-support.tsx'
import DeleteIssueConfirmModal from './delete-issue-confirm.tsx'
import RenameIssueModal from './rename-issue.tsx'
import RunConfirmModal from './run-confirm.tsx'

const onClose = vi.fn<() => void>()
const written = vi.fn<(id: string, change: object) => void>()
let refusal: ApiError | null = null
const answer = (id: string, change: object = {}) => {
  // Recorded before the refusal is considered, so refused requests count as sent too. A deletion
  // has no change and is recorded with an empty object.
  written(id, change)
  return refusal ? Promise.reject(refusal) : Promise.resolve({ id, revision: 2, ...change })
}
beforeEach(() => {
  onClose.mockReset()
  written.mockReset()
  refusal = null
})

/**
 * `open` stays true because `onClose` is only a mock. The dialog therefore remains on the page
 * after it asks to close, and its field can still be read.
 */
const common = { open: true, onClose, onOpenChangeComplete: () => {} }
async function show(dialog: ReactNode) {
  await showInWorkspace(
    <>
      {dialog}
      <Toaster />
    </>,
  )
  // `getIssue` answers with another title than the seed has, as if a colleague had renamed the
  // issue in the meantime.
  useFakeApi({ updateIssue: answer, deleteIssue: answer, getIssue: async () => ({ id: 'one', title: 'Theirs' }) })
}

/**
 * The trailing space in the title is deliberate test data. Typing "Old name" must count as no
 * change, yet a real rename must send "Old name " untouched as `title_base`.
 */
const seed = { issueId: 'one', identifier: 'LRK-1', title: 'Old name ' }
it.each([
  { typed: 'Old name', sent: [], closed: 1, said: '', refused: null },
  { typed: '   ', sent: [], closed: 0, said: 'Enter a title', refused: null },
  {
    typed: ' New name ',
    sent: [['one', { title: 'New name', title_base: 'Old name ' }]],
    closed: 1,
    said: 'Issue renamed',
    refused: null,
  },
  {
    typed: 'New name',
    sent: [['one', { title: 'New name', title_base: 'Old name ' }]],
    closed: 0,
    said: 'Someone changed this at the same time',
    refused: 'revision_conflict',
  },
])('renames by "$typed" (refused: $refused)', async ({ typed, sent, closed, said, refused }) => {
  refusal = refused ? new ApiError('Conflict', 409, '', { code: refused }) : null
  await show(<RenameIssueModal {...common} data={seed} />)
  const field = page.getByRole('textbox', { name: 'Title of LRK-1' })
  await expect.element(field).toHaveFocus()
  await userEvent.keyboard(`${typed}{Enter}`) // over the old name, which is selected
  await expect.poll(() => document.body.textContent).toContain(said)
  await expect.poll(() => onClose.mock.calls.length).toBe(closed)
  // The new title is sent trimmed: " New name " goes out as "New name". An unchanged or blank
  // title sends nothing, but only the unchanged one closes the dialog.
  expect(written.mock.calls).toEqual(sent)
  await expect.element(field).toHaveValue(typed)
})

// The first try is refused and leaves the dialog open with the typed name. The second sends the
// same name, but with the colleague's title "Theirs" as its base instead of "Old name ".
it('replaces the name that a colleague has given meanwhile at the second try', async () => {
  refusal = new ApiError('Conflict', 409, '', { code: 'revision_conflict' })
  await show(<RenameIssueModal {...common} data={seed} />)
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('Mine{Enter}')
  await expect.element(page.getByText('Someone changed this at the same time')).toBeVisible()
  refusal = null
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => written.mock.lastCall).toEqual(['one', { title: 'Mine', title_base: 'Theirs' }])
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
})

const intent = { issueIds: ['one'], mode: 'assign', assigneeType: 'agent', assigneeId: 'fern', assigneeName: 'Fern' }
const toFern = { assignee_type: 'agent', assignee_id: 'fern' }
it.each([
  { how: 'the keys that send', data: intent, sent: toFern, quiet: false },
  { how: 'the quiet button', data: intent, sent: { ...toFern, suppress_run: true }, quiet: true },
  {
    how: 'the keys that send',
    data: { ...intent, mode: 'promote', status: 'todo' },
    sent: { status: 'todo' },
    quiet: false,
  },
])('hands work over ($data.mode) by $how', async ({ data, sent, quiet }) => {
  await show(<RunConfirmModal {...common} data={data} />)
  // The exact match finds the element that holds nothing but the name, which has to be the bold
  // part of the sentence.
  await expect.element(page.getByText('Fern', { exact: true })).toHaveClass(/font-semibold/)
  // Wait until the dialog has the focus, because it only gets the focus after its first frame.
  await expect
    .poll(() => page.getByRole('alertdialog').or(page.getByRole('dialog')).element().matches(':focus-within'))
    .toBe(true)
  // Both ways send the same change, except that the quiet button adds `suppress_run: true`.
  if (quiet) await page.getByRole('button', { name: 'Do not start yet' }).click()
  else await userEvent.keyboard('{Control>}{Enter}{/Control}')
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  expect(written.mock.calls).toEqual([['one', sent]])
})

it('suppresses only the runs of the agents that the dialog names', async () => {
  // Two issues are promoted, but only "two" is listed as starting a run of the agent.
  const started = { issueIds: ['two'], assigneeType: 'agent' as const, assigneeId: 'fern' }
  await show(
    <RunConfirmModal
      {...common}
      data={{ ...started, issueIds: ['one', 'two'], mode: 'promote', status: 'todo', starting: [started] }}
    />,
  )
  // The server skips the issue of the first request. The other one must still be changed.
  const batchUpdateIssues = vi.fn<(ids: string[], updates: object) => Promise<object>>(async (ids) => ({
    updated: ids.includes('two') ? 0 : 1,
    results: ids.map((id) => ({ issue_id: id, identifier: id, outcome: id === 'two' ? 'skipped' : 'updated' })),
  }))
  useFakeApi({ batchUpdateIssues })
  await page.getByRole('button', { name: 'Do not start yet' }).click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  // Compares just the ids and the updates of each call. The batch is split in two, because
  // `suppress_run` may only go with "two", and that request comes first.
  expect(batchUpdateIssues.mock.calls.map(([ids, updates]) => [ids, updates])).toEqual([
    [['two'], { status: 'todo', suppress_run: true }],
    [['one'], { status: 'todo' }],
  ])
  // The counts of both answers are added up: 0 changed and 1 skipped for "two", 1 changed for
  // "one".
  await expect.element(page.getByText('1 changed, 1 issue left as it was')).toBeVisible()
})

it('keeps asking when an issue could not be deleted', async () => {
  refusal = new ApiError('Only its author may delete it.', 403, '')
  await show(<DeleteIssueConfirmModal {...common} data={{ issueId: 'one' }} />)
  const remove = page.getByRole('button', { name: 'Delete issue' })
  await remove.click()
  await expect.element(page.getByText('Only its author may delete it.')).toBeVisible()
  // The error is already visible here, so the failed attempt is over and has not closed the
  // dialog.
  expect(onClose).not.toHaveBeenCalled()
  refusal = null
  // The same button has to work again after a failure, without the dialog being opened anew.
  await remove.click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
})
