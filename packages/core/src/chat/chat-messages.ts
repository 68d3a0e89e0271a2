import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { ChatCursor } from '../types/chat.ts'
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
    queryFn: async ({ client, queryKey, pageParam }) => {
      const readHeld = () => client.getQueryData<ChatPages>(queryKey)
      const held = readHeld()
      const known = held?.pageParams.findIndex((cursor) => pageParam && cursor?.id === pageParam.id) ?? -1
      if (held?.pages[known]) return held.pages[known]
      const response = await api.listChatMessagesPage(sessionId, { limit, before: pageParam })
      return pageParam ? response : mergeNewestPage(readHeld()?.pages ?? [], messagesOf(held?.pages), response)
    },
    initialPageParam: null as ChatCursor | null,
    getNextPageParam: ({ has_more, next_cursor }) => (has_more ? next_cursor : null),
    enabled: sessionId !== '',
  })
