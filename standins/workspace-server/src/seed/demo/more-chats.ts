/*
 * Adds chats in different states to one user's list, with messages, finished runs and wakeups that
 * fit together in time. Small helpers do the work: one opens a chat, one records a run, one adds a
 * message and one changes the chat afterwards. They take ages in hours and set the store's clock
 * or the end of the run accordingly. Runs are recorded before the messages that belong to them,
 * because the messages carry the run's id. Changes to a chat itself follow its messages, so that
 * they have the last word.
 */
import { addMessage, chats, createChat, type StoredChat } from '../../chat/chats.ts'
import { chatWakeups, dueAt, type StoredChatWakeup } from '../../chat/chat-wakeups.ts'
import { insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import { addLongTalk } from '../long-talk.ts'
import type { Cast } from './cast.ts'
import { addPastRun, used } from './past-run.ts'
import type { AgentKey } from './people.ts'

const hour = 3_600_000

/** Adds a long pinned chat, an archived one, a failed one, and wakeups of every kind. */
export function addMoreChats(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const { store } = call
  // Counts backwards: `at(3)` is three hours ago, and a negative number lies in the future, so
  // `at(-4)` is four hours from now.
  const at = (ago: number) => new Date(now.getTime() - ago * hour).toISOString()
  const open = (agent: AgentKey, title: string, ago: number) =>
    store.during({ now: () => at(ago) }, () => createChat(call, { agent_id: cast.actor(agent).id, title }))
  // Reads the chat again, so that the update builds on the stored record and not on the older
  // object that the caller holds. If the chat is gone, nothing happens.
  const settle = (chat: StoredChat, fields: Partial<StoredChat>) => {
    const held = chats.find(store, chat.id)
    if (held) chats.update(store, { ...held, ...fields }, held)
  }
  const say = (chat: StoredChat, ago: number, message: Parameters<typeof addMessage>[2]) =>
    store.during({ now: () => at(ago) }, () => addMessage(call, chat, message))
  // Records a run that ended `ago` hours before now and returns its id for use as `task_id`. It
  // took 31 seconds, which is why the answers to it say `elapsed_ms: 31_000`. With `failed` the
  // run gets that text as its failure.
  const run = (chat: StoredChat, ago: number, summary: string, failed?: string) =>
    addPastRun(
      call,
      { agentId: chat.agent_id, chat_session_id: chat.id, source: 'chat', trigger_summary: summary },
      {
        ended: at(ago),
        seconds: 31,
        steps: used('Bash', { command: 'dispatch-report' }, '3 regions'),
        ...(failed && { failed }),
      },
    )

  const daily = open('atlas', 'Dispatch, every morning', 24 * 90)
  addLongTalk(call, daily, 86, now)
  settle(daily, { pinned: true })
  // The function is declared further down and hoisted, but it uses the helpers above, so this call
  // can't move in front of them.
  addPromises(daily)

  const archived = open('pico', 'Names for the winter release', 24 * 40)
  say(archived, 24 * 40, { role: 'user', content: 'Three names for the winter release, please. Short ones.' })
  say(archived, 24 * 40 - 0.1, { role: 'assistant', content: 'Frost, Lantern, Sledge.', elapsed_ms: 9000 })
  // Sets the time explicitly to 39 days ago, a day after the conversation.
  settle(archived, { status: 'archived', updated_at: at(24 * 39) })

  const failed = open('fern', 'Words in the price list', 50)
  const question = 'Please check the wording of the new price list.'
  // Comes before both messages although the question is older, because both need its id. Their
  // places in time come from the ages alone: the question is 50 hours old and the answer 49.9,
  // which is six minutes later.
  const task_id = run(failed, 49.9, question, 'quota exceeded')
  say(failed, 50, { role: 'user', content: question, task_id })
  say(failed, 49.9, {
    role: 'assistant',
    content: '429 Too Many Requests: the monthly quota of this key is used up.',
    failure_reason: 'agent_error.provider_quota_limit',
    elapsed_ms: 31_000,
    task_id,
  })
  settle(failed, { updated_at: at(49.9) })

  // Pico's program can't read messages while it works, so new ones are queued.
  const pico = agents.find(store, cast.actor('pico').id)
  if (pico) agents.update(store, { ...pico, ignores_messages: true }, pico)

  // Tells one story in the long chat: the user asks 6.1 hours ago, the agent promises to watch 6
  // hours ago, and 3 hours ago a wakeup fires and leads to a second run.
  function addPromises(chat: StoredChat) {
    const title = 'The bridge at Hvaler is open again'
    const source_task_id = run(chat, 6, 'Tell me when the bridge is open again.')
    const last_task_id = run(chat, 3, title)
    say(chat, 6.1, { role: 'user', content: 'Tell me when the bridge is open again.', task_id: source_task_id })
    say(chat, 6, {
      role: 'assistant',
      content: 'I will look every hour, and I will also compare the routes once the new ferry times are out.',
      task_id: source_task_id,
      elapsed_ms: 31_000,
    })
    // The first entry must stay the fired one, since the wakeup message below refers to
    // `stored[0]`. Active entries have their next check and their expiry in the future. Ended ones
    // have `ended_at` in the past, even where the planned time is still ahead, as for the
    // cancelled one.
    const wakeups: (Partial<StoredChatWakeup> & Pick<StoredChatWakeup, 'kind' | 'status' | 'title'>)[] = [
      { kind: 'check', status: 'fired', title, expires_at: at(-4), ended_at: at(3), last_task_id, source_task_id },
      {
        kind: 'check',
        status: 'active',
        title: 'Late visits on the islands',
        interval_seconds: 3600,
        next_eval_at: at(-0.6),
        expires_at: at(-40),
        last_check_note: 'Two late visits so far, both before eight',
      },
      {
        kind: 'condition',
        status: 'active',
        title: 'The new ferry times are out',
        source_task_id,
        next_eval_at: at(-6),
        expires_at: at(-20),
      },
      { kind: 'at', status: 'cancelled', title: 'Ask Ana about the islands', fire_at: at(-1), ended_at: at(5) },
      {
        kind: 'condition',
        status: 'failed',
        title: 'The bill of the map service has come',
        expires_at: at(2),
        ended_at: at(4),
        end_reason: 'access_lost',
      },
    ]
    const place = { workspace_id: chat.workspace_id, parent_id: chat.id, owner_id: chat.owner_id }
    // All are created 6 hours ago, at the moment of the promise. The due time is derived from the
    // other fields, and the key is left out when there is none.
    const stored = wakeups.map((wakeup) => {
      const due_at = dueAt(wakeup)
      return store.during({ now: () => at(6) }, () =>
        insert<StoredChatWakeup>(call, chatWakeups, { ...place, ...wakeup, ...(due_at && { due_at }) }),
      )
    })
    // The message repeats the title of the wakeup and links to both the wakeup and the run that it
    // started. It can only be added once the wakeups are stored, because it needs the id.
    say(chat, 3.1, {
      role: 'user',
      content: title,
      message_kind: 'wakeup',
      task_id: last_task_id,
      ...(stored[0] && { wakeup_id: stored[0].id }),
    })
    say(chat, 3, {
      role: 'assistant',
      content: 'The bridge is open again since 09:40. I have planned the coast anew: 11 visits come earlier.',
      task_id: last_task_id,
      elapsed_ms: 31_000,
    })
    // Comes last, so that the chat's time equals that of its newest message.
    settle(chat, { updated_at: at(3) })
  }
}
