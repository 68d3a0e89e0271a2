import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { commentsOf } from '../issues/comments.ts'
import { createIssue } from '../issues/edit.ts'
import { findIssue } from '../issues/issue.ts'
import { createTeam } from '../testing/team.ts'
import { playDue } from './practice.ts'
import { cancelRuns, toTask } from './runs.ts'

function createOffice(status: 'online' | 'offline' = 'online') {
  const team = createTeam()
  const { me, store, workspace } = team
  const place = { workspace_id: workspace.id, owner_id: me.userId }
  const runtime = insert(me, runtimes, { ...place, name: 'Here', provider: 'practice', runtime_mode: 'local', status })
  const agent = insert(me, agents, { ...place, name: 'fern', runtime_id: runtime.id })
  const runs = (): AgentTask[] => store.db.all('SELECT * FROM tasks ORDER BY created_at').map((row) => toTask(row))
  return {
    ...team,
    runs,
    assign: (title: string) => createIssue(me, { title, assignee_type: 'agent', assignee_id: agent.id }),
    /** Lets time pass until there is nothing left to do, or for so many steps. */
    play(steps = Infinity) {
      for (let step = 0; step < steps; step += 1) {
        const wait = playDue(store)
        if (wait === undefined) return
        team.wait(wait)
      }
    },
  }
}

it.each([
  { title: 'Fix it', status: 'completed', issue: 'in_review', comments: 1 },
  { title: 'Fix it practice:fail', status: 'failed', issue: 'in_progress', comments: 0 },
  { title: 'Fix it practice:ask', status: 'completed', issue: 'in_progress', comments: 1 },
])('plays "$title" to its end', ({ title, status, issue, comments }) => {
  const office = createOffice()
  const { id } = office.assign(title)
  office.play()
  expect(office.runs()).toMatchObject([{ status, usage: [{ provider: 'practice' }] }])
  expect(findIssue(office.me, id).status).toBe(issue)
  expect(commentsOf(office.me, id)).toHaveLength(comments)
  const told = office.heard().map(({ type }) => type)
  expect(told.filter((type) => /^task:(?!message)/.test(type))).toEqual(
    ['queued', 'dispatch', 'running', status].map((moment) => `task:${moment}`),
  )
})

it('waits for a machine that is off, and for a free hand', () => {
  const away = createOffice('offline')
  away.assign('Wait')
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

it('says no more once it is stopped', () => {
  const office = createOffice()
  office.assign('Stop')
  office.play(6)
  const { me, store } = office
  store.commit(() => cancelRuns(me, {}))
  office.heard()
  office.play()
  expect(office.heard()).toEqual([])
  expect(office.runs()).toMatchObject([{ status: 'cancelled', cancelled_by: { id: me.userId } }])
})
