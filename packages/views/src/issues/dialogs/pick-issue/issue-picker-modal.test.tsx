/*
 * Tests the issue picker, alone and inside the blocker and duplicate dialogs, in a real browser
 * page. The fake server filters three fixed issues by title. A test can hold its answers back with
 * `untilAnswer` or make it fail with `isDown`, which makes the moments between typing and an
 * answer testable. Both switches and the mocks are reset before each test.
 */
import '@quorvel/ui/styles.css'
import { useRecentIssuesStore } from '@quorvel/core/issues/recent-issues.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { useState, type ReactNode } from 'react'
import { show as showInWorkspace } from '../../pickers/pickers.test-support.tsx'
import { testCache } from '../../../testing/test-cache.ts'
import AddBlockerIssueModal from './add-blocker-issue.tsx'
import MarkDuplicateIssueModal from './mark-duplicate-issue.tsx'
import { IssuePickerModal, type IssuePickerModalProps } from './issue-picker-modal.tsx'

const issue = (id: string, title: string) => ({ id, identifier: `LRK-${id}`, title, status: 'todo' }) as Issue
const issues = [issue('1', 'Limit the queue'), issue('2', 'Queue for reviews'), issue('3', 'Sign in by code')]

const searched = vi.fn<(query: object) => void>()
let isDown = false
let untilAnswer = Promise.resolve()
beforeEach(() => {
  untilAnswer = Promise.resolve()
  searched.mockReset()
  picked.mockReset()
  isDown = false
})

const server = {
  // The abort signal is left out of what is recorded, so a test can compare the rest of the query
  // exactly.
  async searchIssues({ signal: _, ...query }: { q: string; signal: AbortSignal }) {
    searched(query)
    // The search is recorded before this wait, so a test can see that it has started while its
    // answer is still held back.
    await untilAnswer
    if (isDown) throw new Error('Offline')
    // Only the title is lowercased, so the tests have to type in lower case.
    return { issues: issues.filter(({ title }) => title.toLowerCase().includes(query.q)) }
  },
  listIssueDuplicates: async () => ({ duplicates: [] }),
}
const show = (picker: ReactNode, client = testCache()) => showInWorkspace(picker, { server, client })

const picked = vi.fn<(id: string) => void>()
/**
 * Holds the open state, so that a pick can really close the dialog. Issue 2 is excluded by
 * default, and the props of a test come last and override these values.
 */
function Picker(props: Partial<IssuePickerModalProps>) {
  const [open, setOpen] = useState(true)
  return (
    <IssuePickerModal
      title="Set parent"
      description="Choose an issue"
      open={open}
      onOpenChange={setOpen}
      excludeIds={['2']}
      onSelect={({ id }) => picked(id)}
      {...props}
    />
  )
}
const field = page.getByPlaceholder('Search issues')
/**
 * The text of a row joins identifier and title without a space, as in "LRK-3Sign in by code".
 */
const options = () =>
  page
    .getByRole('option')
    .elements()
    .map((option) => option.textContent)

it('searches once after the last key, without what may not be picked, and closes on a pick', async () => {
  // Issues 2 and 3 are suggested, but 2 is excluded, so only 3 is listed.
  await show(<Picker suggestions={[{ key: 'recent', heading: 'Recent', issues: issues.slice(1) }]} />)
  await expect.poll(options).toEqual(['LRK-3Sign in by code'])
  await field.click()
  // Without the browser's driver, which can take so long between two keys on a busy machine that a search starts.
  for (const letter of 'queue ') document.execCommand('insertText', false, letter)
  await expect.poll(options).toEqual(['LRK-1Limit the queue'])
  // One search for six inserted characters, and with the trailing space removed. It matches issues
  // 1 and 2, of which the list shows only 1.
  expect(searched.mock.calls).toEqual([[{ q: 'queue', limit: 20, include_closed: true }]])
  await userEvent.keyboard('{Enter}')
  expect(picked).toHaveBeenCalledWith('1')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

it('picks by Enter the first result of a list that was empty', async () => {
  await show(<Picker />)
  await userEvent.type(field, 'queue')
  // Enter picks the highlighted row, so the first result must be highlighted without any arrow
  // key.
  await expect.element(page.getByRole('option', { name: 'Limit' })).toHaveAttribute('data-highlighted')
  await userEvent.keyboard('{Enter}')
  expect(picked.mock.calls).toEqual([['1']])
})

it('ignores Enter while the list still shows the results of the previous text', async () => {
  await show(<Picker />)
  await userEvent.type(field, 'i')
  await expect.element(page.getByRole('option', { name: 'Limit' })).toHaveAttribute('data-highlighted')
  const answer = Promise.withResolvers<void>()
  untilAnswer = answer.promise
  // The text is now "ign", which only issue 3 matches, but the list still highlights issue 1 from
  // the search for "i". Enter must not pick that one.
  await userEvent.type(field, 'gn{Enter}')
  expect(picked).not.toHaveBeenCalled()
  answer.resolve()
  await expect.poll(options).toEqual(['LRK-3Sign in by code'])
  await userEvent.keyboard('{Enter}')
  expect(picked.mock.calls).toEqual([['3']])
})

it('says that a search failed and tries it again', async () => {
  await show(<Picker />)
  await expect.element(page.getByText('Type a title or an identifier')).toBeVisible()
  await userEvent.type(field, 'i')
  await expect.element(page.getByRole('option', { name: 'Limit' })).toHaveAttribute('data-highlighted')
  isDown = true
  await userEvent.type(field, 'gn')
  await expect.element(page.getByText('Could not search the issues.')).toBeVisible()
  // The highlighted result of the search for "i" must not be picked after the failure either.
  await userEvent.keyboard('{Enter}')
  expect(picked).not.toHaveBeenCalled()
  // A failed search says nothing about matches, so the message for an empty result would be wrong.
  await expect.element(page.getByText('No issues found')).not.toBeInTheDocument()
  isDown = false
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(options).toEqual(['LRK-3Sign in by code'])
})

it('stays open while the caller works on the pick, and takes no other', async () => {
  function Slow() {
    const [pending, setPending] = useState(false)
    return (
      <Picker
        closeOnSelect={false}
        pending={pending}
        onSelect={({ id }) => {
          picked(id)
          // Never set back to false, so the picker stays busy for the rest of the test.
          setPending(true)
        }}
        suggestions={[{ key: 'all', heading: 'All', issues }]}
      />
    )
  }
  await show(<Slow />)
  await page.getByRole('option', { name: 'Sign in' }).click()
  // The spinner has to be in the row that was picked, not just somewhere in the list.
  expect(document.querySelector('[role=option] [data-slot=spinner]')?.closest('[role=option]')?.textContent).toContain(
    'Sign in',
  )
  // This click comes while the first pick is pending and must not reach the caller.
  await page.getByRole('option', { name: 'Limit' }).click()
  expect(picked.mock.calls).toEqual([['3']])
})

it('a blocker’s picker can be closed while the server is slow, and a failure is then still told', async () => {
  const answer = Promise.withResolvers<object>()
  // Plays the part of the dialog's owner: `onClose` only starts the closing, and the modal is
  // unmounted when `onOpenChangeComplete` reports that it has ended.
  function Opened() {
    const [open, setOpen] = useState(true)
    const [isMounted, setMounted] = useState(true)
    const modal = { open, onClose: () => setOpen(false), onOpenChangeComplete: setMounted, data: { issueId: '9' } }
    return isMounted && <AddBlockerIssueModal {...modal} />
  }
  await showInWorkspace(
    <>
      <Opened />
      <Toaster />
    </>,
    { server: { ...server, updateIssue: () => answer.promise } },
  )
  await userEvent.type(field, 'limit')
  await page.getByRole('option', { name: 'Limit' }).click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // The request fails only after the dialog has gone, so the message can only come from the
  // toaster.
  answer.reject(new Error('These issues would block each other.'))
  await expect.element(page.getByText('These issues would block each other.')).toBeVisible()
})

it('suggests recent issues only once the similar issues above them have loaded', async () => {
  const answer = Promise.withResolvers<void>()
  untilAnswer = answer.promise
  const client = testCache()
  // Its title "queue" is what the search for similar issues finds 1 and 2 with.
  const duplicate = issue('9', 'queue')
  for (const each of [duplicate, ...issues]) client.setQueryData(issueKeys.detail('acme', each.id), each)
  // Issue 3 is the only recent one. Its title doesn't contain "queue", so it can't come from the
  // search.
  useRecentIssuesStore.setState({ byWorkspace: { acme: [{ id: '3', visitedAt: 1 }] } })
  await show(
    <MarkDuplicateIssueModal open onClose={vi.fn()} onOpenChangeComplete={vi.fn()} data={{ issueId: '9' }} />,
    client,
  )
  await expect.poll(() => searched.mock.calls).toHaveLength(1)
  // The recent issue is held back although the cache has it. If it were listed first, the similar
  // issues would later push it down under the user's pointer.
  expect(options()).toEqual([])
  answer.resolve()
  await expect.poll(options).toEqual(['LRK-1Limit the queue', 'LRK-2Queue for reviews', 'LRK-3Sign in by code'])
})
