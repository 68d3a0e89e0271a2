/*
 * Tests the rules for issues and comments that cross several modules: waiting, ordering,
 * duplicates, visibility, agent runs and notifications. Each test creates its own team, acts
 * through the exported functions, and then checks the stored issue or the events the team has
 * heard. Reading the events also empties the list, so a bare call of heard() throws away what the
 * setup caused, and each later check sees only what is new.
 */
import { expect, it } from 'vitest'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { addMembers, projects } from '../projects/projects.ts'
import { createTeam, type Team } from '../testing/team.ts'
import { createComment, editComment } from './edit-comments.ts'
import { createIssue, deleteIssue, moveIssue, updateIssue } from './edit.ts'
import { findIssue, type StoredIssue } from './issue.ts'

/**
 * Events of other types are used up as well, so two types from the same step can't be read with
 * two calls.
 */
const frames = (team: Team, type: string) => team.heard().filter((news) => news.type === type)
/**
 * Issues returned earlier are snapshots. A count or position that was changed through another
 * issue shows only after a new read.
 */
const read = ({ me }: Team, { id }: StoredIssue) => findIssue(me, id)

it('tells each issue that waited when its blocker ends, and when it comes back', () => {
  const team = createTeam()
  const { me } = team
  const blocker = createIssue(me, { title: 'Blocker' })
  const waiting = createIssue(me, { title: 'Waiting', blocked_by: [blocker.id] })
  expect(waiting.blocked_count).toBe(1)
  for (const [status, count] of [
    ['cancelled', 0],
    ['todo', 1],
  ] as const) {
    // Drops the events of the previous step, so that the frame found below belongs to this status
    // change.
    team.heard()
    updateIssue(me, blocker.id, { status })
    const next = read(team, waiting)
    expect(next.blocked_count).toBe(count)
    // The blocker's own update is an 'issue:updated' too. The one for the waiting issue comes
    // after it, hence the last frame.
    expect(frames(team, 'issue:updated').at(-1)?.payload).toMatchObject({
      blockers_changed: true,
      issue: { id: waiting.id, blocked_count: count, revision: next.revision },
    })
  }
  // The waiting issue already depends on the blocker, so the opposite link would close a circle.
  expect(() => updateIssue(me, blocker.id, { blocked_by: [waiting.id] })).toThrow(/wait for each other/)
  deleteIssue(me, blocker.id)
  expect(read(team, waiting).blocked_count).toBe(0)
})

it('lets later stages wait for earlier ones', () => {
  const team = createTeam()
  const { me } = team
  const parent = createIssue(me, { title: 'Parent' })
  const [first, second] = [1, 2].map((stage) =>
    createIssue(me, { title: `Stage ${stage}`, parent_issue_id: parent.id, stage }),
  )
  if (!first || !second) throw new Error('Both were created')
  expect(read(team, second).blocked_count).toBe(1)
  // Now stage 3 waits for stage 2, so the two counts swap from 0 and 1 to 1 and 0.
  updateIssue(me, first.id, { stage: 3 })
  expect([read(team, first).blocked_count, read(team, second).blocked_count]).toEqual([1, 0])
  // The second issue is a child of the parent, so this move would make a loop in the tree.
  expect(() => updateIssue(me, parent.id, { parent_issue_id: second.id })).toThrow(/under itself/)
})

it('puts a card between its neighbours, however often, and beside those that are left', () => {
  const team = createTeam()
  const { me } = team
  const cards = ['a', 'b', 'c', 'd'].map((title, position) => createIssue(me, { title, position }))
  const [a, b, c, d] = cards as [StoredIssue, StoredIssue, StoredIssue, StoredIssue]
  // Each turn halves the gap above the lower card: 0.5, 0.25 and so on. After 20 turns it is about
  // 0.00000095, which is below the limit of moveIssue, so the column is renumbered. Sixty turns
  // reach that point twice.
  for (let turn = 0; turn < 60; turn += 1) {
    const [moved, below] = turn % 2 === 0 ? [c, b] : [b, c]
    moveIssue(me, moved.id, { before_id: a.id, after_id: below.id })
    expect(read(team, a).position).toBeLessThan(read(team, moved).position)
    expect(read(team, moved).position).toBeLessThan(read(team, below).position)
  }
  // Only the lower neighbour is given, so the card goes exactly one below the position of that
  // neighbour.
  moveIssue(me, d.id, { before_id: null, after_id: a.id, status: 'done' })
  expect(read(team, d).position).toBeLessThan(read(team, a).position)
  deleteIssue(me, a.id)
  // The deleted card is ignored as a neighbour. With none left and the same status, the card keeps
  // its position.
  expect(moveIssue(me, d.id, { before_id: a.id, after_id: null }).status).toBe('done')
})

it('marks a duplicate as cancelled, and gives it back its status when the original goes', () => {
  const team = createTeam()
  const { me } = team
  const original = createIssue(me, { title: 'Original' })
  const copy = createIssue(me, { title: 'Copy', status: 'in_progress' })
  // The copy was in progress. That status has to be remembered, because the last check expects it
  // back.
  expect(updateIssue(me, copy.id, { duplicate_of_issue_id: original.id }).status).toBe('cancelled')
  expect(() => updateIssue(me, original.id, { duplicate_of_issue_id: copy.id })).toThrow(/duplicate of itself/)
  deleteIssue(me, original.id)
  expect(read(team, copy)).toMatchObject({ status: 'in_progress', duplicate_of_id: null })
})

it('takes an issue away from whoever may not see its new project', () => {
  const team = createTeam()
  const { me, store, workspace } = team
  const ana = team.join('ana', 'member')
  const issue = createIssue(me, { title: 'Prices' })
  const secret = insert(me, projects, {
    workspace_id: workspace.id,
    title: 'Secret',
    status: 'planned',
    visibility: 'private',
  })
  // Only the creator becomes a member of the private project, so Ana can't see it.
  store.db.run(`INSERT INTO links (kind, from_id, to_id, created_at) VALUES ('project_member', ?, ?, '')`, [
    secret.id,
    me.userId,
  ])
  team.heard()
  updateIssue(me, issue.id, { project_id: secret.id })
  // One change gives two events. Those who see the project get the update, and for the others the
  // issue has to disappear, which is why the second event names the project in which it is now
  // hidden.
  expect(team.heard().filter(({ type }) => type.startsWith('issue:'))).toMatchObject([
    { type: 'issue:updated', projectId: secret.id },
    { type: 'issue:deleted', projectId: null, hiddenInProjectId: secret.id },
  ])
  expect(() => findIssue(ana, issue.id)).toThrow(/cannot see it/)
  expect(() => updateIssue(ana, issue.id, { title: 'Mine' })).toThrow(/cannot see it/)
})

it('wakes the agent that has the issue, the one that is named, and never the one that speaks', () => {
  const team = createTeam()
  const { me, workspace } = team
  const [fern, otis] = ['fern', 'otis'].map((name) =>
    insert(me, agents, { workspace_id: workspace.id, name, owner_id: me.userId }),
  )
  const issue = createIssue(me, { title: 'Work', status: 'backlog', assignee_type: 'agent', assignee_id: fern?.id })
  const queued = () => frames(team, 'task:queued').map(({ payload }) => payload['agent_id'])
  expect(queued()).toEqual([])
  updateIssue(me, issue.id, { status: 'todo' })
  expect(queued()).toEqual([fern?.id])
  // The mention wakes Otis alone, although the issue is assigned to Fern.
  createComment(me, issue.id, { content: `[@otis](mention://agent/${otis?.id}) please look` })
  expect(queued()).toEqual([otis?.id])
  // The same call with Fern as the actor. Without the exception for the speaker, an agent would
  // wake itself with each of its own comments.
  createComment({ ...me, actor: { type: 'agent', id: fern?.id ?? '' } }, issue.id, { content: 'Done.' })
  expect(queued()).toEqual([])

  // Reopening a finished issue is not the same as leaving the backlog, so no run is queued.
  const finished = createIssue(me, { title: 'Old', status: 'done', assignee_type: 'agent', assignee_id: fern?.id })
  updateIssue(me, finished.id, { status: 'todo' })
  expect(queued()).toEqual([])
})

it('takes the comments of a deleted issue out of the search, and with them what hangs on them', () => {
  const { me, store } = createTeam()
  const [first, second] = [createIssue(me, { title: 'One' }), createIssue(me, { title: 'Two' })]
  createComment(me, first.id, { content: 'An old word' })
  deleteIssue(me, first.id)
  createComment(me, second.id, { content: 'A new word' })
  // Both comments contained the word. A leftover entry of the deleted issue would show up here as
  // a second row.
  expect(store.db.all(`SELECT content FROM comment_texts WHERE comment_texts MATCH '"word"'`)).toEqual([
    { content: 'a new word' },
  ])
})

it('gives work only to people who can see it', () => {
  const team = createTeam()
  const { me } = team
  const jonas = team.join('Jonas', 'member')
  const secret = insert(me, projects, {
    workspace_id: team.workspace.id,
    title: 'Secret',
    status: 'planned',
    visibility: 'private',
  })
  // The creator has to be a member too, otherwise the refusal could be about them and not about
  // Jonas.
  me.store.commit(() => addMembers(me, secret, [me.userId]))
  const work = { assignee_type: 'member', assignee_id: jonas.userId }
  const refusal = 'Jonas cannot see this project.'
  expect(() => createIssue(me, { title: 'Hidden', project_id: secret.id, ...work })).toThrow(refusal)
  const open = createIssue(me, { title: 'Open', ...work })
  // The assignee was allowed while the issue had no project. The check has to run again when only
  // the project changes.
  expect(() => updateIssue(me, open.id, { project_id: secret.id })).toThrow(refusal)
})

it('tells people who took over their issue, and who mentions them later', () => {
  const team = createTeam()
  const { me } = team
  const [jonas, ana] = [team.join('Jonas', 'member'), team.join('Ana', 'member')]
  const name = `[@Jonas](mention://member/${jonas.userId})`
  const issue = createIssue(me, { title: 'Paint it', assignee_type: 'member', assignee_id: jonas.userId })
  const comment = createComment(me, issue.id, { content: 'Blue' })
  team.heard()
  const newsFor = (userId: string) =>
    team
      .heard()
      .flatMap(({ type, payload, userIds }) =>
        type === 'inbox:new' && userIds?.includes(userId) ? [payload['type']] : [],
      )
  updateIssue(me, issue.id, { assignee_type: 'member', assignee_id: ana.userId })
  expect(newsFor(jonas.userId)).toEqual(['assignee_changed'])
  editComment(me, comment.id, { content: `Blue, ${name}` })
  expect(newsFor(jonas.userId)).toEqual(['mentioned'])
  // The text changes but the mention was already there, so Jonas isn't told a second time.
  editComment(me, comment.id, { content: `Red, ${name}` })
  expect(newsFor(jonas.userId)).toEqual([])
  updateIssue(me, issue.id, { description: `Ask ${name}` })
  expect(newsFor(jonas.userId)).toEqual(['mentioned'])
})
