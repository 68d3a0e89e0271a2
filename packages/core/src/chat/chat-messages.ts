import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { ChatCursor, ChatMessage, ChatMessagesPage } from '../types/chat.ts'
import type { ChatPages } from './cache/message-cache.ts'
import { chatKeys } from './keys.ts'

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

const idsOf = (messages: readonly ChatMessage[] = []) => new Set(messages.map(({ id }) => id))
const messagesOf = (pages: readonly ChatMessagesPage[] = []) => pages.flatMap(({ messages }) => messages)

/** Loads pages until one contains a cached message, and merges them into the cached newest page. */
async function readNewestPage(
  read: (before: ChatCursor | null) => Promise<ChatMessagesPage>,
  readHeld: () => ChatPages | undefined,
): Promise<ChatMessagesPage> {
  const before = idsOf(messagesOf(readHeld()?.pages))
  const hasHeldMessage = ({ messages }: ChatMessagesPage) => messages.some(({ id }) => before.has(id))
  let response = await read(null)
  while (before.size > 0 && response.has_more && response.next_cursor && !hasHeldMessage(response)) {
    const older = await read(response.next_cursor)
    response = { ...older, messages: [...older.messages, ...response.messages] }
  }

  const held = readHeld()?.pages ?? []
  const [newest, ...olderPages] = held
  if (!newest) return response
  const received = idsOf(response.messages)
  // Messages that events added or removed during the request are newer than its response.
  const added = newest.messages.filter(({ id }) => !before.has(id) && !received.has(id))
  if (!hasHeldMessage(response)) return { ...response, messages: [...response.messages, ...added] }
  const now = idsOf(messagesOf(held))
  const inOlderPages = idsOf(messagesOf(olderPages))
  const recent = response.messages
    .slice(response.messages.findLastIndex(({ id }) => inOlderPages.has(id)) + 1)
    .filter(({ id }) => now.has(id) || !before.has(id))
  const firstReceived = newest.messages.findIndex(({ id }) => received.has(id))
  const notReread = newest.messages.slice(0, Math.max(firstReceived, 0))
  const keepsCursor = notReread.length > 0 || olderPages.length > 0
  return { ...(keepsCursor ? newest : response), messages: [...notReread, ...recent, ...added] }
}
