import type { ChatSession } from '../types/chat.ts'

/**
 * Unread messages of agents, not sessions that have some. Leave a session out only while its messages are really read: the chat
 * is open on it in a window in the foreground.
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

/** The chats that hold a reply which nobody has read. Archived ones ask for no attention. */
export const countUnreadChatSessions = (sessions: readonly Pick<ChatSession, 'status' | 'has_unread'>[] = []): number =>
  sessions.filter(({ status, has_unread }) => has_unread === true && status !== 'archived').length
