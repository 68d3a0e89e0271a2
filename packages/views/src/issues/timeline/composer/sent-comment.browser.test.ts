import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { beforeEach, expect, it } from 'vitest'
import { rememberSentComment, rememberSentNotes } from './sent-comment.ts'

const drafts = () => useCommentDraftStore.getState()
const noteOn = (quote: string): ReplyAnnotation => ({
  id: quote,
  quote,
  note: 'Why?',
  sourceCommentId: 'a',
  sourceActorName: 'Ana',
  start: 0,
  prefix: '',
  suffix: '',
})
const show = async (workspace: string) => {
  setCurrentWorkspace(workspace, workspace)
  await Promise.resolve()
}

beforeEach(async () => {
  localStorage.clear()
  await show('none')
  await show('acme')
})

const key = commentDraftKeys.reply('i', 'a')
it.each([
  { added: 'nothing', change: () => {}, left: undefined },
  { added: 'text', change: () => drafts().setDraft(key, 'Done, but'), left: { content: ', but' } },
  {
    added: 'a note',
    change: () => drafts().addAnnotation(key, noteOn('tabs')),
    left: { content: '', annotations: [noteOn('tabs')] },
  },
  {
    added: 'an unfinished note',
    change: () => drafts().setPendingAnnotation(key, { annotation: noteOn('tabs'), existing: false }),
    left: { content: '', pendingAnnotation: { annotation: noteOn('tabs') } },
  },
  {
    added: 'a file',
    change: () => drafts().addUpload(key, { clientUploadId: 'f', filename: 'f', size: 1, status: 'failed', error: '' }),
    left: { content: '', attachments: [{ clientUploadId: 'f' }] },
  },
])(
  'removes only what was sent from the draft of its own workspace ($added was added since)',
  async ({ change, left }) => {
    drafts().setDraft(key, 'Done')
    const removeSent = rememberSentComment(key, null, () => {})
    change()
    await show('other')
    drafts().setDraft(key, 'Done')
    removeSent(null)
    expect(drafts().getDraft(key)).toBe('Done')
    await show('acme')
    expect({ draft: drafts().drafts[key] }).toMatchObject({ draft: left })
  },
)

it('keeps a note that was unfinished when its comment was sent, even after a switch of workspace', async () => {
  drafts().setDraft(key, 'Done')
  drafts().setPendingAnnotation(key, { annotation: noteOn('tabs'), existing: false })
  const removeSent = rememberSentComment(key, null, () => {})
  await show('other')
  removeSent(null)
  await show('acme')
  expect(drafts().getPendingAnnotation(key)?.annotation.id).toBe('tabs')
})

it('removes the sent notes of a chat from the workspace in which they were written', async () => {
  const chat = commentDraftKeys.chat()
  drafts().addAnnotation(chat, noteOn('queue'))
  const removeSent = rememberSentNotes(chat)
  await show('other')
  removeSent()
  await show('acme')
  expect(drafts().getAnnotations(chat)).toEqual([])
})
