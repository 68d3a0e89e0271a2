/*
 * Lets an agent come back to a chat, at a set time or after repeated checks. ringChatWakeups
 * handles what is due: a timed wakeup starts a turn at once, while the other kinds look at their
 * condition and either plan the next check or start the turn that ends them. Changes must pass
 * through changeWakeup, which recomputes due_at from the status and times, as ringDue goes by that
 * field.
 */
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { onBehalfOf } from '../engine/background.ts'
import type { Call } from '../engine/call.ts'
import { records } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { change, tell } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { refuse } from '../engine/refusal.ts'
import { agents } from '../families/agents.ts'
import { lookUp } from '../runs/conversation.ts'
import { queueRun } from '../runs/runs.ts'
import { type Alarmed, ringDue } from '../schedules/alarms.ts'
import { addMessage, chatNews, chats, type StoredChat } from './chats.ts'

/** An agent's promise to return to a chat, at a time or when a condition is met. */
export interface StoredChatWakeup extends Alarmed {
  workspace_id: string
  parent_id: string
  owner_id: string
  /**
   * "at" relies on fire_at; the other two are checked at next_eval_at until expires_at.
   */
  kind: 'at' | 'check' | 'condition'
  status: 'active' | 'fired' | 'expired' | 'failed' | 'cancelled'
  title: string
  fire_at?: string
  expires_at?: string
  next_eval_at?: string
  interval_seconds?: number
  last_check_note?: string
  /** The run that created it. */
  source_task_id?: string
  /**
   * The run that the wakeup itself started when it fired or expired.
   */
  last_task_id?: string
  end_reason?: string
  ended_at?: string
}
export const chatWakeups = records<StoredChatWakeup>('chat_wakeup', 'wakeup')

export function showChatWakeup(store: Store, wakeup: StoredChatWakeup): ChatWakeup {
  const last = store.db.get<{ status: string }>('SELECT status FROM tasks WHERE id = ?', [wakeup.last_task_id ?? ''])
  return {
    ...without(wakeup, 'parent_id', 'owner_id', 'workspace_id', 'revision', 'due_at'),
    chat_session_id: wakeup.parent_id,
    ...(last && { last_task_status: last.status }),
  }
}

/** Returns when the wakeup is due next: the agent returns, checks the condition, or gives up. */
export const dueAt = ({ status, fire_at, next_eval_at, expires_at }: Partial<StoredChatWakeup>) =>
  status === 'active'
    ? (fire_at ?? [next_eval_at, expires_at].filter((time) => time !== undefined).toSorted()[0])
    : undefined

const DAY = 24 * 60 * 60 * 1000
const MOST_CHECKS = 100

/** The client enforces the same limits. */
export function checkWakeupLimits(store: Store, wakeup: StoredChatWakeup): void {
  const { kind, fire_at, expires_at, interval_seconds = 300 } = wakeup
  // If the time is missing, this is NaN and neither limit below applies.
  const ahead = Date.parse((kind === 'at' ? fire_at : expires_at) ?? '') - Date.parse(store.now())
  // 365 days for a fixed time, 30 days for the expiry of the other kinds.
  if (ahead > (kind === 'at' ? 365 : 30) * DAY) refuse(400, 'This time is too far ahead.', { code: 'wakeup_too_far' })
  // With an interval of 300 seconds, 100 checks cover 30,000 seconds, so an expiry more than 8
  // hours and 20 minutes ahead is refused.
  if (kind === 'check' && ahead > MOST_CHECKS * interval_seconds * 1000)
    refuse(400, `An agent checks ${MOST_CHECKS} times at most.`, { code: 'too_many_checks' })
}

/** Checks the condition. There is no model, so it only looks whether a related issue is done. */
function look(call: Call, { title }: StoredChatWakeup): { isMet: boolean; note: string } {
  // The title serves as the search text. One finished issue among those found is enough, and
  // finding no issues leaves the condition unmet.
  const found = lookUp(call, title)
  const done = found.filter(({ status_category }) => status_category === 'done')
  return { isMet: done.length > 0, note: `${done.length} of ${found.length} issues are done` }
}

export function changeWakeup(call: Call, wakeup: StoredChatWakeup, fields: Partial<StoredChatWakeup>, taskId?: string) {
  const chat = chats.find(call.store, wakeup.parent_id)
  // Computed from the merged fields, so that a new status or time takes effect at once. If the
  // next check is at 10:05 and the expiry at 10:03, the wakeup is due at 10:03. Any status but
  // "active" gives undefined, which clears the alarm.
  const due_at = dueAt({ ...wakeup, ...fields })
  return change(call, chatWakeups, wakeup.id, {
    fields: () => ({ ...fields, due_at }),
    announce: () => (chat ? [chatNews(chat, 'wakeup_changed', taskId ? { task_id: taskId } : {})] : []),
  })
}

/** Starts a run in the chat. Its first message is generated, not written by the user. */
export function startTurn(call: Call, chat: StoredChat, wakeup: StoredChatWakeup): string {
  // The run comes first, because the message has to carry its task id.
  const { task } = queueRun(call, {
    agentId: chat.agent_id,
    chat_session_id: chat.id,
    source: 'wakeup',
    wakeup_id: wakeup.id,
    trigger_summary: wakeup.title,
  })
  const place = { task_id: task.id, wakeup_id: wakeup.id }
  addMessage(call, chat, { role: 'user', content: wakeup.title, message_kind: 'wakeup', ...place })
  return task.id
}

export const ringChatWakeups = (store: Store): number | undefined =>
  ringDue(store, chatWakeups, (wakeup) => {
    const chat = chats.find(store, wakeup.parent_id)
    const call = onBehalfOf(store, wakeup.workspace_id, wakeup.owner_id)
    if (!chat || !call || agents.find(store, chat.agent_id)?.archived_at) return
    const { kind, expires_at = '', interval_seconds = 60 } = wakeup
    // An expired wakeup skips the check and goes on to its last turn, so the chat hears of it even
    // though the condition wasn't met.
    if (kind !== 'at' && expires_at > store.now()) {
      const { isMet, note } = look(call, wakeup)
      // Counted from now and not from the planned time, so a long pause leads to one check instead
      // of a series of missed ones.
      const next_eval_at = new Date(Date.parse(store.now()) + interval_seconds * 1000).toISOString()
      if (!isMet) {
        changeWakeup(call, wakeup, { last_check_note: note, next_eval_at })
        return
      }
    }
    const last_task_id = startTurn(call, chat, wakeup)
    // A timed wakeup counts as fired however late it rings. The others reach this line either
    // because the condition was met in time or because they ran out.
    const status = kind === 'at' || expires_at > store.now() ? 'fired' : 'expired'
    // The final status leaves due_at undefined, so the wakeup doesn't ring again.
    changeWakeup(call, wakeup, { status, last_task_id, ended_at: store.now() }, last_task_id)
    tell(call, [chatNews(chat, 'session_updated')])
  })
