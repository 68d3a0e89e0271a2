/*
 * Tests the feedback dialog from its opening data to the stored draft. The two tables check the
 * pure helpers. The longer tests drive the real dialog through the modal store, with a fake server
 * whose replies they hold back, to show that no text is lost when a request or an upload overlaps
 * with typing, closing or reopening.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useFeedbackDraftStore } from '@quorvel/core/drafts/feedback-draft-store.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ModalRegistry } from '../../modals/modal-registry.tsx'
import { useModalStore } from '../../modals/modal-store.ts'
import { composeFeedbackInitialMessage, readFeedbackData } from './feedback-data.ts'

const error = { name: 'TypeError', message: 'x is undefined' }
/**
 * A valid context. The cases below spread it and break one field each.
 */
const context = { kind: 'desktop_route_error', trigger: 'route-errorElement', error }

// One wrong field drops the whole context: a numeric trigger in the second case, a numeric stack
// in the third. The kind is judged separately, and both an unknown string and a number are left
// out.
it.each([
  { data: { kind: 'bug', context }, about: { kind: 'bug', context } },
  { data: { kind: 'praise', context: { ...context, trigger: 1 } }, about: {} },
  { data: { kind: 1, context: { ...context, error: { ...error, stack: 3 } } }, about: {} },
])('sends only a valid kind and context: $data', ({ data, about }) =>
  expect(readFeedbackData(data).about).toEqual(about),
)

it.each([
  { draft: 'old', incoming: ' ', text: 'old' },
  { draft: ' ', incoming: 'new', text: 'new' },
  { draft: 'old and new', incoming: 'new', text: 'old and new' },
  { draft: 'old', incoming: 'new', text: 'old\n\n---\n\nnew' },
])('starts with $text', ({ draft, incoming, text }) =>
  expect(composeFeedbackInitialMessage(draft, incoming)).toBe(text),
)

// The three replies of the fake server follow the three clicks on the send button: the first is
// refused, the second stays open until accept is called, and the third succeeds at once.
it('keeps the text that was refused, and what was written while it was sent', async () => {
  // Replaced by the resolver when the second request starts, so the test waits for two calls
  // before it uses it.
  let accept = () => {}
  const createFeedback = vi
    .fn<(feedback: object) => Promise<void>>()
    .mockRejectedValueOnce(new ApiError('The server is full', 507, ''))
    .mockImplementationOnce(() => new Promise((resolve) => (accept = resolve)))
    .mockResolvedValue()
  await show(
    <>
      <ModalRegistry />
      <Toaster />
    </>,
    { server: { createFeedback } },
  )
  const text = page.getByRole('dialog').getByRole('textbox')
  const open = () => useModalStore.getState().open('feedback', { kind: 'bug', context })
  open()
  await expect.element(text).toHaveFocus()
  await userEvent.keyboard('It broke')
  await page.getByRole('button', { name: /^Send/ }).click()
  await expect.element(page.getByText('The server is full')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(text).not.toBeInTheDocument()

  open()
  await expect.element(text).toHaveTextContent('It broke')
  await page.getByRole('button', { name: /^Send/ }).click()
  await vi.waitFor(() => expect(createFeedback).toHaveBeenCalledTimes(2))
  expect(createFeedback.mock.lastCall?.[0]).toMatchObject({ message: 'It broke', kind: 'bug', context })
  await text.click()
  // Typed while the request is open. The draft is then no longer the submitted one, so the dialog
  // stays open after the success.
  await userEvent.keyboard('{Control>}{End}{/Control} badly')
  accept()
  await expect.element(page.getByText('Feedback sent')).toBeVisible()
  await expect.element(text).toHaveTextContent('It broke badly')

  // Nothing changes during this request, so the draft is cleared and the dialog closes.
  await page.getByRole('button', { name: /^Send/ }).click()
  await expect.element(text).not.toBeInTheDocument()
  expect(useFeedbackDraftStore.getState().draft.message).toBe('')
})

it.each(['closed', 'reopened'])('keeps a file whose upload ends after the dialog was %s', async (state) => {
  const upload = Promise.withResolvers<FileAttachment>()
  const uploadFile = vi.fn(() => upload.promise)
  // The stores outlive a test, so a draft or an open dialog from an earlier one is removed first.
  useFeedbackDraftStore.getState().clearDraft()
  useModalStore.getState().close()
  await show(<ModalRegistry />, { server: { uploadFile } })
  useModalStore.getState().open('feedback')
  const text = page.getByRole('dialog').getByRole('textbox')
  await expect.element(text).toHaveFocus()
  await userEvent.keyboard('See this')
  const clipboardData = new DataTransfer()
  clipboardData.items.add(new File(['log'], 'sync.log', { type: 'text/plain' }))
  text.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  await vi.waitFor(() => expect(uploadFile).toHaveBeenCalledOnce())
  await userEvent.keyboard('{Escape}')
  await expect.element(text).not.toBeInTheDocument()
  if (state === 'reopened') useModalStore.getState().open('feedback')
  // The new editor has to be mounted before the upload ends, or the reopened case would test the
  // same path as the closed one.
  await expect.poll(() => text.elements().length).toBe(state === 'reopened' ? 1 : 0)
  const url = '/api/attachments/0f1e2d3c-0000-4000-8000-000000000001/download'
  upload.resolve({ id: '0f1e2d3c-0000-4000-8000-000000000001', filename: 'sync.log', url })
  const draft = () => useFeedbackDraftStore.getState().draft.message
  // Both cases end in the same draft. When closed, the link is written straight to the store; when
  // reopened, it goes through the editor and its delayed update, hence the polling.
  await expect.poll(draft).toBe(`See this\n\n!file[sync.log](${url})`)
  useModalStore.getState().open('feedback')
  await expect.element(text).toHaveTextContent('sync.log')
})
