import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { expect, it } from 'vitest'
import { rememberSentComment } from './sent-comment.ts'

const drafts = () => useCommentDraftStore.getState()
const key = commentDraftKeys.reply('i', 'a')
const place = { sourceCommentId: 'a', sourceActorName: 'Ana', start: 0, prefix: '', suffix: '' }
const noteOn = (quote: string): ReplyAnnotation => ({ ...place, id: quote, quote, note: 'Why?' })

it('removes what was sent, and keeps notes that are unfinished or were edited meanwhile', () => {
  drafts().setDraft(key, 'Looks good')
  drafts().addAnnotation(key, noteOn('queue'))
  drafts().addAnnotation(key, noteOn('tabs'))
  drafts().setPendingAnnotation(key, { annotation: noteOn('write'), existing: false })
  let removeSent = rememberSentComment(key, null, () => {})
  drafts().updateAnnotation(key, 'tabs', 'Why not?')
  // Another window has stored the draft again.
  useCommentDraftStore.setState((state) => ({ drafts: structuredClone(state.drafts) }))
  expect(removeSent(null)).toBe(false)
  expect(drafts().drafts[key]).toMatchObject({ content: '', annotations: [{ id: 'tabs', note: 'Why not?' }] })

  removeSent = rememberSentComment(key, null, () => {})
  expect(removeSent(null)).toBe(true)
  expect(drafts().getPendingAnnotation(key)?.annotation.id).toBe('write')
})
