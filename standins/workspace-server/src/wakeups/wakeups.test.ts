import { beforeEach, describe, expect, it } from 'vitest'
import type { WorkspaceCall } from '../engine/call.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { createComment } from '../issues/edit-comments.ts'
import { createIssue, updateIssue } from '../issues/edit.ts'
import { identifierOf, type StoredIssue } from '../issues/issue.ts'
import { createTeam, type Team } from '../testing/team.ts'
import { createWakeup } from './create-wakeup.ts'
import { setSystemRule } from './system-rules.ts'
import { listenForWakeups, ringWakeups, wakeups } from './wakeups.ts'

const minute = 60_000
let team: Team
let me: WorkspaceCall
let issue: StoredIssue
let agent: string

beforeEach(() => {
  team = createTeam()
  me = team.me
  issue = createIssue(me, { title: 'Watched', status: 'todo' })
  agent = insert(me, agents, { name: 'Fern', workspace_id: me.workspace.id, owner_id: me.userId }).id
  return listenForWakeups(team.store)
})

const rule = (input: Record<string, unknown>) =>
  createWakeup(me, issue.id, { agent_id: agent, instruction: 'Look', kind: 'event', mode: 'once', ...input }).id
const held = (id: string) => wakeups.find(team.store, id)
/** Returns how often agents were started. Their runs end immediately. */
function woken(): number {
  team.store.db.run(`UPDATE tasks SET status = 'completed'`)
  return team.store.db.get<{ count: number }>('SELECT count(*) AS count FROM tasks')?.count ?? 0
}
function pass(minutes: number) {
  team.wait(minutes * minute)
  ringWakeups(team.store)
}

describe('by the clock', () => {
  it('wakes an agent once, at the time', () => {
    const id = rule({ kind: 'at', at: '2026-11-12T10:00:00.000Z' })
    pass(59)
    expect(woken()).toBe(0)
    pass(1)
    pass(600)
    expect(woken()).toBe(1)
    expect(held(id)?.enabled).toBe(false)
  })

  it('wakes again and again until the deadline', () => {
    const id = rule({
      kind: 'every',
      mode: 'continuous',
      interval_seconds: 3600,
      expires_at: '2026-11-12T11:30:00.000Z',
    })
    for (let hour = 0; hour < 5; hour += 1) {
      pass(60)
      woken()
    }
    expect(woken()).toBe(2)
    expect(held(id)).toMatchObject({ enabled: false, timed_out_at: '2026-11-12T12:00:00.000Z' })
  })

  it.each([
    { on_timeout: 'wake', runs: 1 },
    { on_timeout: 'end', runs: 0 },
  ])('when nothing came in time: $on_timeout', ({ on_timeout, runs }) => {
    rule({ event_types: ['comment.created'], expires_in_seconds: 60, on_timeout })
    pass(1)
    expect(woken()).toBe(runs)
  })

  it('lets a finished issue rest', () => {
    rule({ kind: 'at', at: '2026-11-12T10:00:00.000Z' })
    updateIssue(me, issue.id, { status: 'done' })
    pass(60)
    expect(woken()).toBe(0)
  })
})

describe('by what happens', () => {
  it('counts a reply of the one person who is waited for, up to its limit', () => {
    const ana = team.join('ana', 'member')
    const id = rule({
      mode: 'continuous',
      max_fires: 2,
      event_types: ['comment.created'],
      filter_actor_type: 'member',
      filter_actor_id: ana.userId,
    })
    createComment(me, issue.id, { content: 'Not me' })
    expect(woken()).toBe(0)
    for (const [index, content] of ['One', 'Two', 'Three'].entries()) {
      createComment(ana, issue.id, { content })
      expect(woken()).toBe(Math.min(2, index + 1))
    }
    expect(held(id)).toMatchObject({ enabled: false, paused_reason: 'max_fires', fire_count: 2 })
  })

  it('names the other issue that a rule waits for', () => {
    const other = createIssue(me, { title: 'Other' })
    const condition = { type: 'other_issue', issue_id: other.id, state: 'done' }
    const { condition: shown } = createWakeup(me, issue.id, {
      agent_id: agent,
      instruction: 'Look',
      kind: 'event',
      mode: 'once',
      condition,
    })
    expect(shown).toEqual({ ...condition, identifier: identifierOf(me, other) })
  })

  it.each([
    {
      condition: { type: 'issue_field', field: 'status', value: 'in_review' },
      happens: () => updateIssue(me, issue.id, { status: 'in_review' }),
    },
    {
      condition: { type: 'children_done' },
      happens: () => {
        const { id } = createIssue(me, { title: 'Part', parent_issue_id: issue.id })
        expect(woken()).toBe(0)
        updateIssue(me, id, { status: 'done' })
      },
    },
  ])('waits until $condition.type holds', ({ condition, happens }) => {
    rule({ condition })
    updateIssue(me, issue.id, { priority: 'low' })
    expect(woken()).toBe(0)
    happens()
    expect(woken()).toBe(1)
  })

  it.each([
    { enabled: true, runs: 1 },
    { enabled: false, runs: 0 },
  ])('tells the agent that has an issue when its parts are done: $enabled', ({ enabled, runs }) => {
    updateIssue(me, issue.id, { assignee_type: 'agent', assignee_id: agent, suppress_run: true })
    setSystemRule(me, 'child_done', { enabled })
    const parts = ['One', 'Two'].map((title) => createIssue(me, { title, parent_issue_id: issue.id }))
    for (const { id } of parts) {
      expect(woken()).toBe(0)
      updateIssue(me, id, { status: 'done' })
    }
    expect(woken()).toBe(runs)
  })
})
