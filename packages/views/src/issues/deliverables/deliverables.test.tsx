/*
 * Runs the issue page in a browser against a fake server and checks how files are opened by link,
 * listed in the sidebar and reported as missing. The two comments hold report.txt twice and
 * notes.txt once, which makes two files, one of them with two versions. Each test gives open its
 * own answer for the timeline and, if needed, the name of a linked file. Changes of the address
 * are read from the mock went, which has to be empty when a test starts.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { toast as toasts } from 'sonner'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { went } from '../../actors/actors.test-support.tsx'
import { show } from '../pickers/pickers.test-support.tsx'
import { IssueDetailRoute } from '../screens/issue-detail.tsx'

const ID = '0b8f2c1e-7a51-4c55-9c2e-3f1f6a1d0a11'
const issue = makeIssue({ id: ID, identifier: 'QRV-7', title: 'Wings fall off', description: 'In the rain.' })

/**
 * The minute sets both the time and the comment id, so the file belongs to the comment made with
 * the same minute. It has to be a single digit, because the time puts a 0 before it.
 */
const upload = (id: string, filename: string, minute: number): FileAttachment => ({
  id,
  filename,
  url: `/files/${id}`,
  content_type: 'text/plain',
  size_bytes: 2048,
  created_at: `2026-03-01T10:0${minute}:00Z`,
  comment_id: `c${minute}`,
})
const comment = (minute: number, attachments: FileAttachment[]): TimelineEntry => ({
  type: 'comment',
  id: `c${minute}`,
  actor_type: 'member',
  actor_id: 'priya',
  content: `Comment ${minute}`,
  created_at: `2026-03-01T10:0${minute}:00Z`,
  attachments,
})
const first = comment(1, [upload('r1', 'report.txt', 1), upload('n1', 'notes.txt', 1)])
/**
 * Has the same file name as r1 but is a minute later, which makes r2 the second version of
 * report.txt.
 */
const second = comment(2, [upload('r2', 'report.txt', 2)])

beforeEach(async () => {
  await page.viewport(1280, 800)
  vi.clearAllMocks()
  localStorage.clear()
  // Sonner keeps its toasts outside the React tree, so a message could outlive the test that
  // caused it.
  toasts.dismiss()
})

const open = (deliverable: string | undefined, listIssueTimeline: () => Promise<unknown>) =>
  show(
    <div className="flex h-screen">
      <IssueDetailRoute routeId="QRV-7" deliverable={deliverable} />
      <Toaster />
    </div>,
    {
      server: {
        getIssue: () => Promise.resolve(issue),
        listIssueTimeline,
        // An empty list still counts as loaded. A linked file waits for this answer, and the files
        // then come from the timeline alone.
        listIssueAttachments: () => Promise.resolve([]),
        listIssueChildren: () => Promise.resolve([]),
        listIssueDuplicates: () => Promise.resolve({ duplicates: [] }),
        listIssueSubscribers: () => Promise.resolve([]),
        listTasksByIssue: () => Promise.resolve([]),
        listProperties: () => Promise.resolve({ properties: [] }),
        listWorkspaces: () => Promise.resolve([]),
        // Puts the id into the text, so that a test can tell which version the viewer shows.
        getAttachmentTextContent: (id: string) =>
          Promise.resolve({ text: `Text of ${id}`, originalContentType: 'text/plain' }),
      },
    },
  )
/**
 * The call expected once a link is done with: the address is replaced by that of the issue alone.
 */
const addressGivenBack = ['replace', '/acme/issues/QRV-7']

it('opens the newest version of a linked file, and gives the address back at the end', async () => {
  await open('report.txt', () => Promise.resolve([first, second]))
  await expect.element(page.getByText('Text of r2')).toBeVisible()
  await userEvent.keyboard('g')
  const overview = page.getByRole('dialog', { name: 'Deliverables of QRV-7' })
  await expect.element(overview).toBeVisible()
  // Only the newest report.txt counts, so the sum is 2048 + 2048 bytes, not three times 2048.
  await expect.element(page.getByText('2 files, 4 KB')).toBeVisible()
  await expect.element(page.getByText('Text of r2')).not.toBeInTheDocument()
  // The second press leads back to the file that was open before the overview.
  await userEvent.keyboard('g')
  await expect.element(page.getByText('Text of r2')).toBeVisible()
  await expect.element(overview).not.toBeInTheDocument()

  await page.getByRole('button', { name: 'More actions' }).click()
  await expect.element(page.getByRole('menu')).toHaveStyle({ colorScheme: 'dark' })
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Version 2 of 2' }).click()
  await expect.element(page.getByRole('menu')).toHaveStyle({ colorScheme: 'dark' })
  await page.getByRole('menuitem', { name: /^v1/ }).click()
  await expect.element(page.getByText('Text of r1')).toBeVisible()
  // The overview, the way back and the older version all belong to the same visit, so the address
  // hasn't been touched yet.
  expect(went.mock.calls).toEqual([])
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(went.mock.calls).toEqual([addressGivenBack]))
})

it('tells a file that is not there from a server that does not answer', async () => {
  const { unmount } = await open('plan.txt', () => Promise.resolve([first]))
  await expect.element(page.getByText('This issue has no file named plan.txt')).toBeVisible()
  // The timeline was read and doesn't have the file, so the link is done with.
  expect(went.mock.calls).toEqual([addressGivenBack])
  await unmount()

  // Forgets the call from the first half, because the second half expects none.
  went.mockClear()
  await open('plan.txt', () => Promise.reject(new ApiError('Down', 500, 'Down')))
  await expect.element(page.getByText(/so plan.txt was not opened/)).toBeVisible()
  // After a failed read nobody knows whether the file exists, so the address still names it.
  expect(went).not.toHaveBeenCalled()
})

it('lists the newest upload of each file beside the issue', async () => {
  await open(undefined, () => Promise.resolve([first, second]))
  await expect.element(page.getByRole('button', { name: 'notes.txt', exact: true }).first()).toBeVisible()
  await page.getByRole('button', { name: 'report.txt, version 2' }).click()
  await expect.element(page.getByText('Text of r2')).toBeVisible()
})
