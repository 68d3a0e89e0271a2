import '@quorvel/ui/styles.css'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { withoutClient, WSContext, type WSContextValue } from '@quorvel/core/realtime/ws-context.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Activity, type ReactNode } from 'react'
import { expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { testCache } from '../../../testing/test-cache.ts'
import { comment, serveTimeline, TimelinePage } from '../timeline.test-support.tsx'

async function openEditor(text: string) {
  await page.getByText(text).hover()
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
}

it('discards an edit with Escape, but not when that closes a menu', async () => {
  serveTimeline([comment('a', { content: 'Old' })])
  await render(<TimelinePage />)
  await openEditor('Old')
  const editor = page.getByRole('textbox', { name: 'Write a comment' })
  await expect.element(editor).toHaveFocus()
  await userEvent.keyboard('{End} and new @Mi')
  await expect.element(page.getByRole('option', { name: /Mira/ })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('option', { name: /Mira/ })).not.toBeInTheDocument()
  await expect.element(editor).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Discard changes' }).click()
  await expect.element(editor).not.toBeInTheDocument()
  await expect.element(page.getByText('Old')).toBeVisible()
  const key = commentDraftKeys.edit('i', 'a')
  await vi.waitFor(() => expect(useCommentDraftStore.getState().getDraft(key)).toBeUndefined())
})

it('asks nothing about an untouched comment that the editor would write differently', async () => {
  serveTimeline([comment('a', { content: '* One\n* Two' })])
  await render(<TimelinePage />)
  await openEditor('Two')
  const editor = page.getByRole('textbox', { name: 'Write a comment' })
  await expect.element(editor).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(editor).not.toBeInTheDocument()
})

const FILE_ID = '00000000-0000-4000-8000-000000000001'
const fileLink = `!file[sync.log](/api/attachments/${FILE_ID}/download)`

/** Starts to edit the comment with the text "Old", and attaches a file. Returns a function that ends its upload. */
async function attachWhileEditing(id: string, ui: (timeline: ReactNode) => ReactNode) {
  const upload = Promise.withResolvers<FileAttachment>()
  const uploadFile = vi.fn(() => upload.promise)
  serveTimeline([comment(id, { content: 'Old' })], { uploadFile })
  const screen = await render(ui(<TimelinePage />))
  await openEditor('Old')
  await expect.element(page.getByRole('textbox', { name: 'Write a comment' })).toHaveFocus()
  const chooser = document.querySelector<HTMLInputElement>('article input[type=file]')!
  await userEvent.upload(chooser, new File(['log'], 'sync.log', { type: 'text/plain' }))
  await vi.waitFor(() => expect(uploadFile).toHaveBeenCalledOnce())
  const key = commentDraftKeys.edit('i', id)
  onTestFinished(() => useCommentDraftStore.getState().clearDraft(key))
  const draft = () => useCommentDraftStore.getState().getDraft(key)
  const endUpload = () => upload.resolve({ id: FILE_ID, filename: 'sync.log', url: '' })
  return { screen, endUpload, draft }
}

it('keeps the text when the page closes during the upload of a file', async () => {
  const { screen, endUpload, draft } = await attachWhileEditing('c', (timeline) => timeline)
  await screen.unmount()
  endUpload()
  await vi.waitFor(() => expect(draft()).toBe(`Old\n\n${fileLink}`))
})

it('keeps a file whose upload ends while the page is hidden behind another tab', async () => {
  const tab = (mode: 'visible' | 'hidden') => (timeline: ReactNode) => <Activity mode={mode}>{timeline}</Activity>
  const { screen, endUpload, draft } = await attachWhileEditing('g', tab('visible'))
  await screen.rerender(tab('hidden')(<TimelinePage />))
  endUpload()
  await vi.waitFor(() => expect(draft()).toContain(fileLink))
  await screen.rerender(tab('visible')(<TimelinePage />))
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeEnabled()
  await page.getByRole('textbox', { name: 'Write a comment' }).getByText('Old').click()
  await userEvent.keyboard('X')
  await vi.waitFor(() => expect(draft()).toContain('X'))
  expect(draft()?.replace('X', '')).toBe(`Old\n\n${fileLink}`)
})

it('saves an earlier edit over the text that it began with, so that the server can refuse it', async () => {
  const updateComment = vi.fn(() => Promise.reject(new Error('No')))
  serveTimeline([comment('a', { content: 'Changed elsewhere' })], { updateComment })
  setCurrentWorkspace('larkwing', 'larkwing')
  await Promise.resolve()
  useCommentDraftStore.getState().setDraft(commentDraftKeys.edit('i', 'a'), 'Old and new', 'Old')
  await render(<TimelinePage />)
  await openEditor('Changed elsewhere')
  await expect.element(page.getByRole('textbox', { name: 'Write a comment' })).toHaveTextContent('Old and new')
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitFor(() => expect(updateComment.mock.calls[0]).toContain('Old'))
})

it('bases what was typed during a save on the text that was saved', async () => {
  const saving = Promise.withResolvers<unknown>()
  const updateComment = vi.fn(() => saving.promise)
  serveTimeline([comment('b', { content: 'Old' })], { updateComment })
  await render(<TimelinePage />)
  await openEditor('Old')
  await expect.element(page.getByRole('textbox', { name: 'Write a comment' })).toHaveFocus()
  await userEvent.keyboard('{End} and new')
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitFor(() => expect(updateComment).toHaveBeenCalled())
  const draft = () => useCommentDraftStore.getState().drafts[commentDraftKeys.edit('i', 'b')]
  await page.getByRole('textbox', { name: 'Write a comment' }).click()
  await userEvent.keyboard('{End} and newer')
  await vi.waitFor(() => expect(draft()?.content).toBe('Old and new and newer'))
  saving.resolve({ ...comment('b', { content: 'Old and new' }), issue_id: 'i' })
  await vi.waitFor(() => expect(draft()).toMatchObject({ content: 'Old and new and newer', base: 'Old and new' }))
})

it('ignores Escape while an edit is being saved, so that a failed save does not lose the text', async () => {
  const saving = Promise.withResolvers<unknown>()
  const updateComment = vi.fn(() => saving.promise)
  serveTimeline([comment('e', { content: 'Old' })], { updateComment })
  await render(<TimelinePage />)
  await openEditor('Old')
  const editor = page.getByRole('textbox', { name: 'Write a comment' })
  await expect.element(editor).toHaveFocus()
  await userEvent.keyboard('{End} and new{Control>}{Enter}{/Control}')
  const cancel = page.getByRole('button', { name: 'Cancel' })
  await expect.element(cancel).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  saving.reject(new Error('No'))
  await expect.element(cancel).toBeEnabled()
  await expect.element(editor).toHaveTextContent('Old and new')
})

it('removes the draft of a saved edit from its own workspace, even after a switch to another one', async () => {
  const saving = Promise.withResolvers<unknown>()
  const updateComment = vi.fn(() => saving.promise)
  serveTimeline([comment('f', { content: 'Old' })], { updateComment })
  const cache = testCache()
  const screen = await render(<TimelinePage cache={cache} />)
  await openEditor('Old')
  await expect.element(page.getByRole('textbox', { name: 'Write a comment' })).toHaveFocus()
  await userEvent.keyboard('{End} and new{Control>}{Enter}{/Control}')
  await vi.waitFor(() => expect(updateComment).toHaveBeenCalled())
  await screen.unmount()
  const draft = () => useCommentDraftStore.getState().getDraft(commentDraftKeys.edit('i', 'f'))
  expect(draft()).toBe('Old and new')
  setCurrentWorkspace('other', 'other')
  await vi.waitFor(() => expect(draft()).toBeUndefined())
  saving.resolve({ ...comment('f', { content: 'Old and new' }), issue_id: 'i' })
  await vi.waitFor(() => expect(cache.isMutating()).toBe(0))
  setCurrentWorkspace('larkwing', 'larkwing')
  await vi.waitFor(() => expect(useCommentDraftStore.readPart(commentDraftKeys.edit('i', 'f'))).toBeUndefined())
})

it('leaves the focus to a new comment when the page is shown again', async () => {
  serveTimeline([comment('d', { content: 'Old' })])
  const tab = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <TimelinePage />
    </Activity>
  )
  const { rerender } = await render(tab('visible'))
  await openEditor('Old')
  const texts = page.getByRole('textbox')
  await expect.element(texts.first()).toHaveFocus()
  await texts.last().click()
  await expect.element(texts.last()).toHaveFocus()
  await rerender(tab('hidden'))
  // The browser takes the focus from a hidden text. In the application, the tab gives it back.
  await expect.poll(() => document.activeElement).toBe(document.body)
  await rerender(tab('visible'))
  await userEvent.keyboard('x')
  await expect.element(texts.first()).toHaveTextContent(/^Old$/)
})

/** A fake realtime connection. `send` passes an event to the subscribed handlers. */
function fakeEvents() {
  const handlers = new Map<string, Set<(payload: unknown) => void>>()
  const subscribe: WSContextValue['subscribe'] = (type, handler) => {
    const ofType = handlers.get(type) ?? new Set()
    handlers.set(type, ofType.add(handler))
    return () => void ofType.delete(handler)
  }
  return {
    connection: { ...withoutClient, collabUrl: '', subscribe },
    send: (type: string, payload: object) => handlers.get(type)?.forEach((handler) => handler(payload)),
  }
}

const resolvedAt = '2026-01-01T10:00:00Z'

it.each([
  { does: 'deletes it', edited: 'reply', deleted: 'reply', left: ['root', 'end'] },
  { does: 'deletes it with its replies', edited: 'root', deleted: 'root', left: [] },
  { does: 'deletes the comment that it answers', edited: 'reply', deleted: 'root', left: [] },
  { does: 'resolves its thread', edited: 'reply', resolved: 'root', left: ['root', 'reply', 'end'] },
  { does: 'resolves its thread with another reply', edited: 'reply', resolved: 'end', left: ['root', 'reply', 'end'] },
])('keeps the editor of a comment when a colleague $does', async ({ edited, deleted, resolved, left }) => {
  useResolvedExpandStore.getState().collapseAll('i')
  const cache = testCache()
  const events = fakeEvents()
  const server = serveTimeline([
    comment('root'),
    comment('reply', { parent_id: 'root', created_at: '2026-01-01T09:01:00Z' }),
    comment('end', { parent_id: 'root', created_at: '2026-01-01T09:02:00Z' }),
  ])
  await render(
    <WSContext value={events.connection}>
      <TimelinePage cache={cache} />
    </WSContext>,
  )
  const place = page.getByRole('presentation').filter({ hasText: `Text of ${edited}` })
  await page.getByText(`Text of ${edited}`).hover()
  await place.getByRole('button', { name: 'More actions' }).last().click()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  const editor = page.getByRole('textbox', { name: 'Write a comment' })
  await expect.element(editor).toHaveFocus()

  server.entries = server.entries
    .filter(({ id }) => left.includes(id))
    .map((entry) => (entry.id === resolved ? { ...entry, resolved_at: resolvedAt, revision: 2 } : entry))
  if (deleted) events.send('comment:deleted', { issue_id: 'i', comment_id: deleted })
  else
    events.send('comment:resolved', {
      comment: { id: resolved, issue_id: 'i', content: `Text of ${resolved}`, resolved_at: resolvedAt, revision: 2 },
    })
  await userEvent.keyboard('{Control>}{End}{/Control}, half')
  await expect.element(editor).toHaveTextContent(`Text of ${edited}, half`)
  await cache.refetchQueries({ queryKey: issueKeys.timeline('i') })
  await userEvent.keyboard(' a word')
  await expect.element(editor).toHaveTextContent(`Text of ${edited}, half a word`)
  await expect.poll(() => page.getByText('Deleted comment').elements().length > 0).toBe(deleted !== undefined)

  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Discard changes' }).click()
  await expect.element(editor).not.toBeInTheDocument()
  await expect.element(page.getByText('Deleted comment')).not.toBeInTheDocument()
  expect(page.getByText(`Text of ${edited}`).elements()).toHaveLength(left.includes(edited) ? 1 : 0)
})
