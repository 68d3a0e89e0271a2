/*
 * Follows comments on their way to an agent: into a run that is working, into a new or queued run,
 * or to nobody. Each test sets up its own office, assigns an issue and moves the run forward with
 * play, so the numbers of steps depend on the script.
 */
import { expect, it } from 'vitest'
import { commentsOf, showComment } from '../issues/comment.ts'
import { createComment, deleteComment, editComment } from '../issues/edit-comments.ts'
import { createOffice } from '../testing/office.ts'
import { cancelRuns } from './task.ts'
import { steerAgain } from './supplements.ts'

const mention = (id: string) => `[@fern](mention://agent/${id})`

it('reads what is added to its work, and is not woken again for it', () => {
  const { me, assign, play, runs } = createOffice()
  const issue = assign('Merge both edits')
  // Six steps bring the run to "running", the only status in which it can take a comment.
  play(6)
  const [run] = runs()
  expect(run).toMatchObject({ status: 'running', can_supplement: true })
  const { id, supplements, trigger_outcomes } = createComment(me, issue.id, {
    content: 'Keep the old format readable',
    steer_task_ids: [run!.id],
  })
  expect(supplements).toEqual([{ task_id: run!.id, agent_id: run!.agent_id, status: 'pending' }])
  // No outcome means that the comment started no second run for the agent that will read it
  // anyway.
  expect(trigger_outcomes).toEqual([])

  play(2)
  // Loads the comment again, because the receipt has changed since it was created.
  const comment = commentsOf(me, issue.id).find((one) => one.id === id)!
  expect(showComment(me, comment).supplements).toMatchObject([
    { status: 'delivered', delivered_at: expect.any(String) },
  ])
  // Delivery must not make the comment look edited.
  expect(comment.updated_at).toBe(comment.created_at)
  expect(runs()).toMatchObject([{ supplement_comment_ids: [id] }])
})

it('wakes the agent for what came too late for its run', () => {
  const { me, assign, play, runs, store } = createOffice()
  const issue = assign('Merge both edits')
  play(6)
  const [run] = runs()
  const early = createComment(me, issue.id, { content: 'One', steer_task_ids: [run!.id] })
  store.commit(() => cancelRuns(me, {}))
  // The receipt of the first comment still exists, so the refusal comes from the ended run and not
  // from a missing receipt.
  expect(() => store.commit(() => steerAgain(me, issue, early.id, run!.id))).toThrow('ended')

  const late = createComment(me, issue.id, { content: 'Two', steer_task_ids: [run!.id] })
  const later = createComment(me, issue.id, { content: 'Three' })
  // The first comment finds its run ended and queues a new one. The second joins that run while it
  // waits.
  expect([late, later].map(({ trigger_outcomes }) => trigger_outcomes![0]!.status)).toEqual(['queued', 'coalesced'])
  play(3)
  expect(runs().at(-1)).toMatchObject({ delivered_comment_ids: [late.id, later.id] })
})

it('wakes by an edit only whom the comment did not name before, and by a note nobody', () => {
  const { me, agent, assign, runs } = createOffice()
  const issue = assign('Merge both edits practice:wait')
  const name = mention(agent.id)
  const { id } = createComment(me, issue.id, { content: `/note for us, not for ${name}` })
  expect(runs()).toHaveLength(1)
  // A note doesn't join the queued run, although it names the agent.
  expect(runs()[0]!.trigger_comment_id).toBeUndefined()
  // The name was already in the note, so removing "/note" wakes nobody.
  expect(editComment(me, id, { content: `Now for ${name}` }).trigger_outcomes).toEqual([])

  const plain = createComment(me, issue.id, { content: '/note' })
  expect(editComment(me, plain.id, { content: `${name}, look` }).trigger_outcomes).toMatchObject([
    { status: 'coalesced' },
  ])
  // The edited comment had become the trigger of the queued run, so deleting it cancels that run
  // too, although the assignment had started it.
  deleteComment(me, plain.id, false)
  expect(runs()).toMatchObject([{ status: 'cancelled', cancelled_by_comment_change: true }])
})
