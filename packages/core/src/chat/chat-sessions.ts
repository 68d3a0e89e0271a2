import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { timeOf } from '../lib/time-of.ts'
import type { ChatSession } from '../types/chat.ts'
import { chatKeys } from './keys.ts'

/**
 * When a chat was last active. `updated_at` also changes when a chat is renamed or pinned, which is no activity. So it only counts for chats
 * without messages, and for archived ones, which are sorted by when they were archived.
 */
export const chatActivity = ({ status, last_message, updated_at, created_at }: ChatSession): string =>
  [last_message?.created_at, (!last_message || status === 'archived') && updated_at].reduce<string>(
    (latest, stamp) => (stamp && timeOf(stamp) > timeOf(latest) ? stamp : latest),
    created_at,
  )

/** Pinned chats first, then the others, both sorted by latest activity. */
export function sortChatSessions(sessions: readonly ChatSession[]): ChatSession[] {
  const places = new Map(sessions.map((session) => [session, timeOf(chatActivity(session))]))
  return sessions.toSorted(
    (a, b) =>
      Number(b.pinned ?? false) - Number(a.pinned ?? false) ||
      places.get(b)! - places.get(a)! ||
      (a.id < b.id ? -1 : 1),
  )
}

/** The chats of a workspace, including archived ones. Sends no request without a workspace. */
export const chatSessionsOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.sessions(workspaceId),
    queryFn: async () => sortChatSessions(await api.listChatSessions()),
    enabled: workspaceId !== '',
  })
