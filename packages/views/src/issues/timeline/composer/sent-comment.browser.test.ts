import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { expect, it } from 'vitest'
import { rememberSentComment } from './sent-comment.ts'

const show = async (workspace: string) => {
  setCurrentWorkspace(workspace, workspace)
  await Promise.resolve()
}

it.each([
  { meanwhile: 'Done', left: undefined },
  { meanwhile: 'Done, but', left: 'Done, but' },
])('after a switch to another workspace, "$meanwhile" leaves $left of the sent "Done"', async ({ meanwhile, left }) => {
  const key = commentDraftKeys.new('i')
  await show('acme')
  const { setDraft, getDraft } = useCommentDraftStore.getState()
  setDraft(key, 'Done')
  const removeSent = rememberSentComment(key, () => {})
  setDraft(key, meanwhile)
  await show('other')
  removeSent(null)
  await show('acme')
  expect(getDraft(key)).toBe(left)
})
