/*
 * Checks how comments behave within a thread: resolving, deleting, changing files and waking
 * agents. Each test sets up its own team or office and acts through the same functions as a caller
 * would, then reads the comments back or looks at the returned outcomes.
 */
import type { Comment } from '@quorvel/core/types/comment.ts'
import { expect, it } from 'vitest'
import { insertFile } from '../files/files.ts'
import { createOffice } from '../testing/office.ts'
import { createTeam } from '../testing/team.ts'
import { commentsOf, showComment } from './comment.ts'
import { createComment, deleteComment, editComment, resolveComment } from './edit-comments.ts'
import { createIssue, updateIssue } from './edit.ts'

it('keeps one resolution for each thread', () => {
  const { me } = createTeam()
  const issue = createIssue(me, { title: 'Talk' })
  const root = createComment(me, issue.id, { content: 'Why?' })
  const reply = createComment(me, issue.id, { content: 'Because', parent_id: root.id })
  resolveComment(me, root.id, true)
  resolveComment(me, reply.id, true)
  // commentsOf lists the oldest first, so this is the root and then the reply. Resolving the reply
  // has taken the resolution away from the root.
  expect(commentsOf(me, issue.id).map(({ resolved_at }) => Boolean(resolved_at))).toEqual([false, true])
})

it('empties a deleted comment with replies, and removes it with the last of them', () => {
  const { me } = createTeam()
  const issue = createIssue(me, { title: 'Talk' })
  const { id: file } = insertFile(me.store, {
    workspaceId: me.workspace.id,
    ownerId: me.userId,
    filename: 'a.txt',
    contentType: 'text/plain',
    bytes: Buffer.from('a'),
  })
  const root = createComment(me, issue.id, { content: 'Why?', attachment_ids: [file] })
  const reply = createComment(me, issue.id, { content: 'Because', parent_id: root.id })
  // The reply keeps the root in place, but its text and its file are gone from what is shown.
  deleteComment(me, root.id, true)
  const shown = () => commentsOf(me, issue.id).map((comment) => showComment(me, comment))
  expect(shown()).toMatchObject([{ content: '', attachments: [] }, { content: 'Because' }])
  // Only the reply is deleted here, yet the list ends up empty: an emptied root goes once nothing
  // is left under it.
  deleteComment(me, reply.id, true)
  expect(shown()).toEqual([])
})

it('drops the files that an edit leaves out', () => {
  const { me } = createTeam()
  const issue = createIssue(me, { title: 'Talk' })
  const [kept, dropped] = ['a.txt', 'b.txt'].map(
    (filename) =>
      insertFile(me.store, {
        workspaceId: me.workspace.id,
        ownerId: me.userId,
        filename,
        contentType: 'text/plain',
        bytes: Buffer.from('a'),
      }).id,
  )
  const comment = createComment(me, issue.id, { content: 'See', attachment_ids: [kept!, dropped!] })
  // The ids sent with an edit are the full list, not an addition, so leaving out the second file
  // detaches it.
  const edited = editComment(me, comment.id, { content: 'See this', attachment_ids: [kept!] })
  expect(edited.attachments?.map(({ id }) => id)).toEqual([kept])
})

it('wakes the agent of the thread that a reply is written in, and nobody for words to a person', () => {
  const { me, assign, runs } = createOffice()
  const issue = assign('Fix it')
  // Assigning the issue has already started a run, which is where the agent's id comes from.
  const agentId = runs()[0]!.agent_id
  const ask = (content: string, parent_id?: string) =>
    createComment(me, issue.id, { content, ...(parent_id && { parent_id }) })
  const wokenBy = ({ trigger_outcomes = [] }: Comment) => trigger_outcomes.map(({ target_id }) => target_id)
  // Takes the assignee away, or it could be woken as the fallback and hide what the thread does.
  updateIssue(me, issue.id, { assignee_type: null, assignee_id: null })
  const root = ask(`[@Agent](mention://agent/${agentId}) look`)
  // The reply names nobody; the agent is woken because the root mentions it.
  expect(wokenBy(ask('And here', root.id))).toEqual([agentId])
  // Naming a person turns the reply to them, so the agent of the thread stays asleep.
  expect(wokenBy(ask(`[@Me](mention://member/${me.userId}) and you?`, root.id))).toEqual([])
  // Outside the thread and without an assignee there is nobody to wake.
  expect(wokenBy(ask('By the way'))).toEqual([])
})
