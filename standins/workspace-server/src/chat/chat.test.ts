/*
 * Tests chats from a user's message to the agent's reply, including stopped runs, suggestions and
 * wakeups. createTalk prepares a team, an agent with an online runtime and a chat. The tests then
 * speak with say and let the agent work with playUntil, which plays runs alone, or passTime, which
 * does everything due in a period. Expectations compare the answers of sendMessage and what the
 * store holds afterwards.
 */
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import { doDue } from '../clockwork.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { createIssue, updateIssue } from '../issues/edit.ts'
import { playDue } from '../runs/practice.ts'
import { cancelRuns } from '../runs/task.ts'
import { createTeam } from '../testing/team.ts'
import { chatWakeups } from './chat-wakeups.ts'
import { chats, createChat, messagesOf, sendMessage } from './chats.ts'
import { openRunsOf } from './open-runs.ts'
import { pendingOf, settleCancelled } from './pending.ts'

/**
 * The order is fixed by the ids: the agent needs its runtime, and the chat needs the agent.
 * Without the runtime, sendMessage would refuse every message.
 */
function createTalk() {
  const team = createTeam()
  const { me, store } = team
  const place = { workspace_id: me.workspace.id, owner_id: me.userId }
  const machine = { name: 'Here', provider: 'practice', runtime_mode: 'local', status: 'online' } as const
  const runtime_id = insert(me, runtimes, { ...place, ...machine }).id
  const agent_id = insert(me, agents, { ...place, name: 'Fern', runtime_id, max_concurrent_tasks: 3 }).id
  const chat = createChat(me, { agent_id })
  return {
    ...team,
    chat,
    // Steers by default, as sendMessage does; pass false to force a run of its own.
    say: (content: string, steer = true) => sendMessage(me, chat, { content, steer }),
    said: () => messagesOf(store, chat).map(({ role, content }) => `${role}: ${content}`),
    /** Advances the clock and runs everything that is due. */
    passTime(ms: number) {
      // The end is fixed at the start, and the remaining time is read from the clock after each
      // step, so the steps can't add up to more or less than asked.
      const end = Date.parse(store.now()) + ms
      // Each step waits until the next work is due, or for all the remaining time if none is
      // planned. With 3000 ms to pass and work due in 1000, it waits 1000 and has 2000 left. The
      // minimum of 1 ms keeps a wait of 0 from looping forever.
      for (let left = ms; left > 0; left = end - Date.parse(store.now()))
        team.wait(Math.max(1, Math.min(left, doDue(store) ?? left)))
      // The loop stops on reaching the end, before work that is due at that very moment has run.
      doDue(store)
    },
    /** Advances the clock until the condition is true or nothing is left to do. */
    playUntil(holds: () => boolean = () => false) {
      // Tested before each step, so a test can examine the state in which the condition first
      // became true. The default never holds, which plays until the agent is idle.
      while (!holds()) {
        const wait = playDue(store)
        if (wait === undefined) return
        team.wait(wait)
      }
    },
  }
}

it('answers with what the workspace knows, one message after the other', () => {
  const talk = createTalk()
  createIssue(talk.me, { title: 'Ferries leave too early' })
  talk.say('When do ferries leave?')
  talk.say('And buses?', false)
  // The second question was sent before the first reply, yet stands after it, because messagesOf
  // sorts a queued message by the start of its run.
  const beforeSecondRun = [
    'user: When do ferries leave?',
    expect.stringContaining('TM-1 Ferries leave too early'),
    'user: And buses?',
  ]
  talk.playUntil(() => talk.said().length === beforeSecondRun.length)
  expect(talk.said()).toEqual(beforeSecondRun)
  talk.playUntil()
  expect(talk.said()).toEqual([...beforeSecondRun, expect.stringContaining('No issue is about it')])
  // One for each of the two replies.
  expect(chats.find(talk.store, talk.chat.id)?.unread_count).toBe(2)
})

it('lets a message join the run that is answering, or wait for its end', () => {
  const talk = createTalk()
  const first = talk.say('One')
  // A message can join a run only once that is running, so a merely queued run wouldn't do here.
  talk.playUntil(() => pendingOf(talk.store, talk.chat.id).status === 'running')
  expect(talk.say('Two')).toMatchObject({ steered: true, task_id: first.task_id })
  expect(talk.say('Three', false)).toMatchObject({ steered: false, queued: true })
  expect(pendingOf(talk.store, talk.chat.id).queued_tasks).toMatchObject([{ content: 'Three' }])
})

// Stopping before the first output returns the text to the input and leaves the chat empty. After
// it, the question stays and an assistant message with empty content follows.
it.each([
  {
    when: 'nothing was said yet',
    status: 'queued',
    gives: { cancelled_chat_message: { content: 'One', restore_to_input: true } },
    said: [],
  },
  { when: 'the agent has begun', status: 'running', gives: {}, said: ['user: One', 'assistant: '] },
])('gives the words back when a run is stopped and $when', ({ status, gives, said }) => {
  const talk = createTalk()
  talk.say('One')
  // A stored task message is the sign that the agent has produced something.
  const hasBegun = () => talk.store.db.get('SELECT 1 FROM task_messages') !== undefined
  if (status === 'running') talk.playUntil(hasBegun)
  const task = openRunsOf(talk.store, talk.chat.id)[0]!
  expect(task.status).toBe(status)
  const answer = talk.store.commit(() => {
    cancelRuns(talk.me, { taskId: task.id })
    return settleCancelled(talk.me, task, null)
  })
  expect(answer).toMatchObject(gives)
  expect(talk.said()).toEqual(said)
})

it('streams its answer in pieces, stores it without the suggestions, and delivers those later', () => {
  const talk = createTalk()
  createIssue(talk.me, { title: 'Ferries leave too early' })
  const { task_id } = talk.say('When do ferries leave?')
  talk.playUntil()
  const lines = talk.store.db.all<{ document: string }>('SELECT document FROM task_messages WHERE task_id = ?', [
    task_id,
  ])
  const texts = lines.map(({ document }) => JSON.parse(document) as TaskMessage).filter(({ type }) => type === 'text')
  const [, reply] = messagesOf(talk.store, talk.chat)
  // More than five text pieces show that the answer didn't arrive as a single block.
  expect(texts.length).toBeGreaterThan(5)
  // The streamed text goes on with a block of suggestions after the reply, which the stored
  // message must not contain.
  expect(texts.map(({ content }) => content).join('')).toContain(`${reply?.content}\n\n\`\`\`quick-actions\n[`)
  expect(reply?.quick_actions).toBeUndefined()
  // Suggestions arrive on a later alarm, which playUntil alone doesn't reach.
  talk.passTime(3000)
  expect(messagesOf(talk.store, talk.chat)[1]?.quick_actions).toMatchObject([{ label: 'More about TM-1' }])
})

it('lets messages wait for an agent that takes none while it works', () => {
  const talk = createTalk()
  const agent = agents.find(talk.store, talk.chat.agent_id)!
  agents.update(talk.store, { ...agent, ignores_messages: true }, agent)
  talk.say('One')
  talk.playUntil(() => pendingOf(talk.store, talk.chat.id).status === 'running')
  expect(pendingOf(talk.store, talk.chat.id).can_supplement).toBe(false)
  // say asks for steering, but listens is false for this agent even though its run is running, so
  // the message is queued.
  expect(talk.say('Two')).toMatchObject({ steered: false, queued: true })
})

const minutes = (count: number) => count * 60_000

it('comes back when it was asked to, and names the run that has promised it', () => {
  const talk = createTalk()
  const { task_id } = talk.say('Remind me to feed the cat')
  talk.playUntil()
  const wakeups = () => chatWakeups.list(talk.store, { parentId: talk.chat.id })
  expect(wakeups()).toMatchObject([{ kind: 'at', status: 'active', source_task_id: task_id }])
  // Long enough for the promised time to pass, after which the agent's message repeats the
  // request.
  talk.passTime(minutes(3))
  expect(wakeups()).toMatchObject([{ status: 'fired' }])
  expect(talk.said().at(-1)).toContain('You wanted me to come back to this: Remind me to feed the cat')
})

it('looks at its interval until an issue is done', () => {
  const talk = createTalk()
  const issue = createIssue(talk.me, { title: 'Ferries leave too early' })
  talk.say('Tell me about ferries practice:check')
  talk.playUntil()
  // Reads the store on each call, since a record kept from before would not show later changes.
  const wakeup = () => chatWakeups.list(talk.store, { parentId: talk.chat.id })[0]
  talk.passTime(minutes(6))
  // The note proves that a check took place, and the status that an unmet condition keeps the
  // wakeup alive.
  expect(wakeup()).toMatchObject({ status: 'active', last_check_note: '0 of 1 issues are done' })
  updateIssue(talk.me, issue.id, { status: 'done' })
  // The next check finds the issue done and fires.
  talk.passTime(minutes(6))
  expect(wakeup()?.status).toBe('fired')
})
