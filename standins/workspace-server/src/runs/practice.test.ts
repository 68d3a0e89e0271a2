/*
 * Plays practice runs in a small test office and checks what gets stored and which events are
 * sent. The tests give the agent work, move time along with play, and then read the runs,
 * comments, requests or inbox. play() goes on until nothing more is due, while play(6) stops early
 * enough to catch a run halfway. Markers in the title, such as practice:fail, choose the course
 * that the run takes.
 */
import { expect, it } from 'vitest'
import { appRequests, settleRequest } from '../apps/requests.ts'
import { change } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { commentsOf } from '../issues/comment.ts'
import { createComment } from '../issues/edit-comments.ts'
import { findIssue } from '../issues/issue.ts'
import { createOffice } from '../testing/office.ts'
import { appCallsOf } from './app-calls.ts'
import { interruptRuns } from './practice.ts'
import { queueRun } from './runs.ts'
import { cancelRuns } from './task.ts'

// A run can complete without finishing its issue: practice:ask ends as 'completed' but leaves the
// issue in progress. Each course leaves exactly one comment, whether it is an answer, a question
// or a failure report.
it.each([
  { title: 'Fix it', status: 'completed', issue: 'in_review', comments: 1 },
  { title: 'Fix it practice:fail', status: 'failed', issue: 'in_progress', comments: 1 },
  { title: 'Fix it practice:ask', status: 'completed', issue: 'in_progress', comments: 1 },
])('plays "$title" to its end', ({ title, status, issue, comments }) => {
  const office = createOffice()
  const { id } = office.assign(title)
  office.play()
  expect(office.runs()).toMatchObject([{ status, usage: [{ provider: 'practice' }] }])
  expect(findIssue(office.me, id).status).toBe(issue)
  expect(commentsOf(office.me, id)).toHaveLength(comments)
  const told = office.heard().map(({ type }) => type)
  // The lookahead leaves out task:message, so what remains is the list of state changes. Comparing
  // the whole list also proves that no state is announced twice.
  expect(told.filter((type) => /^task:(?!message)/.test(type))).toEqual(
    ['queued', 'dispatch', 'running', status].map((moment) => `task:${moment}`),
  )
})

it('waits for a machine that is off, and for a free hand', () => {
  const away = createOffice('offline')
  away.assign('Wait')
  // takeUp skips runs whose runtime isn't online, so even playing without a limit changes nothing.
  away.play()
  expect(away.runs()).toMatchObject([{ status: 'queued' }])

  const busy = createOffice()
  busy.assign('One')
  busy.assign('Two')
  busy.play(6)
  expect(busy.runs().map(({ status }) => status)).toEqual(['running', 'queued'])
  busy.play()
  expect(busy.runs().map(({ status }) => status)).toEqual(['completed', 'completed'])
})

it('begins the next run on an issue after the current one, and works on another issue meanwhile', () => {
  const { me, agent, assign, play, runs } = createOffice()
  // With two slots, the second run can't be waiting for a free hand; only the shared issue holds
  // it back.
  change(me, agents, agent.id, { fields: () => ({ max_concurrent_tasks: 2 }) })
  const issue = assign('One')
  play(6)
  // The comment queues another run on the same issue. The run for 'Two' is queued later but starts
  // first, because its issue is free.
  createComment(me, issue.id, { content: 'And this' })
  assign('Two')
  play(6)
  expect(runs().map(({ status }) => status)).toEqual(['running', 'queued', 'running'])
})

it('waits for the answer to what it asks, and goes on with it', () => {
  const office = createOffice()
  const { id } = office.assign('Write practice:send')
  office.play()
  // A step that waits for an answer gets no next_at, so play() returns while the run is still
  // 'running'.
  expect(office.runs()).toMatchObject([{ status: 'running' }])
  const { store, workspace } = office.me
  const [request] = appRequests.list(store, { workspaceId: workspace.id })
  expect(request).toMatchObject({ status: 'pending', owner_id: office.me.userId, issue_id: id })
  // Approval puts the run back in motion. Without it the second play would find nothing due.
  settleRequest(office.me, request!.id, { status: 'approved' })
  office.play()
  expect(office.runs()).toMatchObject([{ status: 'completed' }])
  expect(appCallsOf(office.me, id)).toMatchObject([{ outcome: 'ok', toolkit_slug: 'practice_mail' }])
})

it('fails when its machine goes offline, and the next run waits for the machine', () => {
  const { me, agent, assign, play, runs, store } = createOffice()
  assign('One')
  assign('Two')
  play(6)
  const id = agent.runtime_id ?? ''
  // Both changes share one commit. The offline status keeps takeUp from starting the second run,
  // and interruptRuns fails the one in progress.
  store.commit(() => {
    change(me, runtimes, id, { fields: () => ({ status: 'offline' as const }) })
    interruptRuns(store, [id])
  })
  play()
  // interruptRuns spares the second run because it is still 'queued'.
  expect(runs()).toMatchObject([{ status: 'failed', failure_reason: 'runtime_offline' }, { status: 'queued' }])
  change(me, runtimes, id, { fields: () => ({ status: 'online' as const }) })
  play()
  // Once the machine is back, the waiting run completes, while the failed one isn't started again.
  expect(runs()).toMatchObject([{ status: 'failed' }, { status: 'completed' }])
})

it('says no more once it is stopped', () => {
  const office = createOffice()
  office.assign('Stop')
  office.play(6)
  const { me, store } = office
  store.commit(() => cancelRuns(me, {}))
  // Clears the events heard so far, including news of the cancellation, so that the check below
  // sees only what play adds.
  office.heard()
  office.play()
  expect(office.heard()).toEqual([])
  expect(office.runs()).toMatchObject([{ status: 'cancelled', cancelled_by: { id: me.userId } }])
})

it('tells whoever asked for an issue what became of it', () => {
  const office = createOffice()
  for (const prompt of ['Tea practice:fail', 'Coffee'])
    office.store.commit(() =>
      queueRun(office.me, { agentId: office.agent.id, source: 'quick_create', trigger_summary: prompt, new_issue: {} }),
    )
  office.play()
  const notices = office.store.db.all<{ type: string; details: string }>(
    'SELECT type, details FROM inbox ORDER BY rowid',
  )
  // The inbox is read in the order of insertion, so the failed prompt, queued first, comes first.
  // Each notice has to carry the prompt it belongs to.
  expect(
    notices.map(({ type, details }) => [type, (JSON.parse(details) as { original_prompt: string }).original_prompt]),
  ).toEqual([
    ['quick_create_failed', 'Tea practice:fail'],
    ['quick_create_done', 'Coffee'],
  ])
})
