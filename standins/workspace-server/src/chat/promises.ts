/*
 * Lets a run in a chat end with the promise to return. A keyword in the summary of the run selects
 * a sentence and the times of a wakeup, which is stored under the chat with the chat's workspace
 * and owner. The chat is then told that its wakeups have changed, and the sentence goes back to
 * the caller.
 */
import { insert, tell } from '../engine/write.ts'
import type { Run } from '../runs/practice-run.ts'
import { chatWakeups, dueAt, type StoredChatWakeup } from './chat-wakeups.ts'
import { chatNews, chats } from './chats.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** When the agent returns and what it says, by the keyword in the user's message. */
const promises = {
  remind: { words: 'I will come back to this in a moment.', fields: { kind: 'at', fire_at: MINUTE / 3 } },
  check: {
    words: 'I will look again every five minutes for the next eight hours.',
    fields: { kind: 'check', interval_seconds: 300, next_eval_at: 5 * MINUTE, expires_at: 8 * HOUR },
  },
  await: {
    words: 'I will wait until one of these is done, for a day at most.',
    fields: { kind: 'condition', next_eval_at: MINUTE, expires_at: 24 * HOUR },
  },
} as const

/**
 * Creates a wakeup if the user writes "remind me", "practice:remind", "practice:check" or "practice:await".
 * Returns what the agent says.
 */
export function promiseToReturn({ call, id, chatSessionId = '', summary }: Run): string | undefined {
  const chat = chats.find(call.store, chatSessionId)
  // A practice keyword wins over the phrase "remind me", wherever the two stand in the summary.
  const asked = /practice:(remind|check|await)/.exec(summary)?.[1] ?? (/\bremind me\b/i.test(summary) ? 'remind' : '')
  if (!chat || !Object.hasOwn(promises, asked)) return undefined
  const { words, fields } = promises[asked as keyof typeof promises]
  const now = Date.parse(call.store.now())
  // Fields ending in "_at" are offsets in milliseconds from the store's clock, the others are
  // copied. At 12:00:00 the fire_at of 'remind', 20,000, becomes 12:00:20, while the
  // interval_seconds of 'check' stays 300.
  const times = Object.entries(fields).map(([name, value]) => [
    name,
    name.endsWith('_at') ? new Date(now + Number(value)).toISOString() : value,
  ])
  // The keyword is cut out of the title: "practice:check the ferry" becomes "the ferry". A summary
  // with nothing but the keyword gets the fixed title.
  const wakeup = {
    title: summary.replaceAll(/practice:\w+/g, '').trim() || 'What we have talked about',
    status: 'active' as const,
    source_task_id: id,
    ...(Object.fromEntries(times) as Pick<StoredChatWakeup, 'kind'>),
  }
  const due_at = dueAt(wakeup)
  const place = { workspace_id: chat.workspace_id, parent_id: chat.id, owner_id: chat.owner_id }
  insert<StoredChatWakeup>(call, chatWakeups, { ...place, ...wakeup, ...(due_at && { due_at }) })
  tell(call, [chatNews(chat, 'wakeup_changed')])
  return words
}
