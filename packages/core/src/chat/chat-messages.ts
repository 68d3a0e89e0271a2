import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { ChatCursor, ChatMessagesPage } from '../types/chat.ts'
import type { ChatPages } from './cache/message-cache.ts'
import { chatKeys } from './keys.ts'
import { mergeNewestPage, messagesOf } from './merge-newest-page.ts'

const PAGE_SIZE = 50

/** Fetches the whole conversation at once. The chat itself loads it in pages, as defined below. */
export const chatMessagesOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.messages(sessionId),
    queryFn: () => api.listChatMessages(sessionId),
    enabled: sessionId !== '',
  })

/**
 * A conversation in pages, newest first. A refetch loads only new messages: every turn refreshes the chat several
 * times, and rows that somebody has scrolled to must neither disappear nor move.
 */
export const chatMessagesPageOptions = (sessionId: string, limit = PAGE_SIZE) =>
  infiniteQueryOptions({
    queryKey: chatKeys.messagesPage(sessionId),
    queryFn: ({ client, queryKey, pageParam }) => {
      const readHeld = () => client.getQueryData<ChatPages>(queryKey)
      const read = (before: ChatCursor | null) => api.listChatMessagesPage(sessionId, { limit, before })
      if (!pageParam) return readNewestPage(read, readHeld)
      const held = readHeld()
      const known = held?.pageParams.findIndex((cursor) => cursor?.id === pageParam.id) ?? -1
      return held?.pages[known] ?? read(pageParam)
    },
    initialPageParam: null as ChatCursor | null,
    getNextPageParam: ({ has_more, next_cursor }) => (has_more ? next_cursor : null),
    enabled: sessionId !== '',
  })

/** Loads pages until one contains a cached message, and merges them into the cached newest page. */
async function readNewestPage(
  read: (before: ChatCursor | null) => Promise<ChatMessagesPage>,
  readHeld: () => ChatPages | undefined,
): Promise<ChatMessagesPage> {
  const before = messagesOf(readHeld()?.pages)
  const ids = new Set(before.map(({ id }) => id))
  const hasCachedMessage = ({ messages }: ChatMessagesPage) => messages.some(({ id }) => ids.has(id))
  let response = await read(null)
  while (ids.size > 0 && response.has_more && response.next_cursor && !hasCachedMessage(response)) {
    const older = await read(response.next_cursor)
    response = { ...older, messages: [...older.messages, ...response.messages] }
  }
  return mergeNewestPage(readHeld()?.pages ?? [], before, response)
}
