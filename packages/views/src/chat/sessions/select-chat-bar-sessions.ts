import { chatActivity } from '@quorvel/core/chat/chat-sessions.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'

export interface ChatBarItem {
  session: ChatSession
  running: boolean
  unread: boolean
  /** True if the floating chat window shows this chat. */
  open: boolean
}

interface ChatBarInput {
  sessions: readonly ChatSession[]
  runningSessionIds: ReadonlySet<string>
  openSessionId: string | null
  kept: readonly string[]
  dismissed: Readonly<Record<string, string>>
  maxVisible: number
}

/**
 * Selects the chats that have a button in the bottom bar. `overflow` contains those for which there is not enough
 * space.
 */
export function selectChatBarSessions(input: ChatBarInput): { visible: ChatBarItem[]; overflow: ChatBarItem[] } {
  const { sessions, runningSessionIds, openSessionId, kept, dismissed, maxVisible } = input
  const items = sessions
    .filter(({ status }) => status !== 'archived')
    .map((session) => ({
      session,
      running: runningSessionIds.has(session.id),
      unread: session.has_unread === true,
      open: session.id === openSessionId,
    }))
    .filter(({ session, running, unread, open }) => {
      const isWanted = running || unread || kept.includes(session.id)
      return open || (isWanted && dismissed[session.id] !== chatActivity(session))
    })
    // Sorted by creation date, so that two running chats don't swap their positions with each new message.
    .toSorted((a, b) => Date.parse(b.session.created_at) - Date.parse(a.session.created_at))
  const limit = Math.max(1, maxVisible)
  const openIndex = items.findIndex(({ open }) => open)
  if (openIndex >= limit) items.unshift(...items.splice(openIndex, 1))
  return { visible: items.slice(0, limit), overflow: items.slice(limit) }
}

export type ChatHistoryGroup = 'today' | 'week' | 'older'

const MAX_HISTORY = 50
const DAY_MS = 24 * 60 * 60 * 1000

/** Groups the most recent chats by the day of their last activity. */
export function groupChatHistory(
  sessions: readonly ChatSession[],
  now: Date,
): { group: ChatHistoryGroup; sessions: ChatSession[] }[] {
  const today = new Date(now).setHours(0, 0, 0, 0)
  const latest = sessions
    .filter(({ status }) => status !== 'archived')
    .map((session) => ({ session, time: Date.parse(chatActivity(session)) }))
    .toSorted((a, b) => b.time - a.time)
    .slice(0, MAX_HISTORY)
  const groupOf = (time: number): ChatHistoryGroup => {
    if (time >= today) return 'today'
    return time >= today - 7 * DAY_MS ? 'week' : 'older'
  }
  return (['today', 'week', 'older'] as const)
    .map((group) => ({
      group,
      sessions: latest.filter(({ time }) => groupOf(time) === group).map(({ session }) => session),
    }))
    .filter((entry) => entry.sessions.length > 0)
}
