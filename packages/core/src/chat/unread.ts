import type { ChatSession } from '../types/chat.ts'

/**
 * Counts unread messages of agents, not sessions. Exclude a session only while its messages are visible, which means
 * that its chat is open in a focused window.
 */
export function countUnreadChatMessages(
  sessions: Pick<ChatSession, 'id' | 'unread_count'>[] | undefined,
  excludeSessionId?: string | null,
): number {
  return (sessions ?? []).reduce(
    (sum, { id, unread_count = 0 }) => sum + (id === excludeSessionId ? 0 : unread_count),
    0,
  )
}

export const countUnreadChatSessions = (sessions: readonly Pick<ChatSession, 'status' | 'has_unread'>[] = []): number =>
  sessions.filter(({ status, has_unread }) => has_unread === true && status !== 'archived').length
