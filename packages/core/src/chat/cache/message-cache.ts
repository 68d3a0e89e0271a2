import type { InfiniteData, QueryClient } from '@tanstack/react-query'
import { refresh, writeEntry } from '../../cache/entries.ts'
import type { ChatCursor, ChatMessage, ChatMessagesPage } from '../../types/chat.ts'
import { chatKeys } from '../keys.ts'

/** A conversation in pages: the newest page first, and each page's oldest message first. */
export type ChatPages = InfiniteData<ChatMessagesPage, ChatCursor | null>

/**
 * The same message can come from a send's response, an event and a refetch, in any order. Fields of the cached message
 * are kept, and missing ones are added.
 */
function mergeChatMessage(existing: ChatMessage, incoming: ChatMessage): ChatMessage {
  const row = existing as unknown as Record<string, unknown>
  const missing = Object.entries(incoming).filter(([field, value]) => value !== undefined && row[field] === undefined)
  return missing.length === 0 ? existing : { ...existing, ...Object.fromEntries(missing) }
}

/** Updates a message that is already in the list. Returns the same list if nothing changed. */
function mergeIntoList(messages: ChatMessage[], message: ChatMessage): ChatMessage[] {
  const index = messages.findIndex(({ id }) => id === message.id)
  const existing = messages[index]
  if (!existing) return messages
  const merged = mergeChatMessage(existing, message)
  return merged === existing ? messages : messages.with(index, merged)
}

const holds = (messages: ChatMessage[], id: string) => messages.some((message) => message.id === id)

const upsertIntoList = (messages: ChatMessage[], message: ChatMessage): ChatMessage[] =>
  holds(messages, message.id) ? mergeIntoList(messages, message) : [...messages, message]

/** Changes the messages of each page. Unchanged pages keep their identity. */
function mapPages(data: ChatPages, change: (messages: ChatMessage[], page: number) => ChatMessage[]): ChatPages {
  const pages = data.pages.map((page, index) => {
    const messages = change(page.messages, index)
    return messages === page.messages ? page : { ...page, messages }
  })
  return pages.every((page, index) => page === data.pages[index]) ? data : { ...data, pages }
}

function upsertIntoPages(data: ChatPages, message: ChatMessage): ChatPages {
  const isKnown = data.pages.some((page) => holds(page.messages, message.id))
  return mapPages(data, (messages, page) => {
    if (isKnown) return mergeIntoList(messages, message)
    return page === 0 ? [...messages, message] : messages
  })
}

const seedPage = (message: ChatMessage): ChatPages => ({
  pages: [{ messages: [message], limit: 50, has_more: false, next_cursor: null }],
  pageParams: [null],
})

/** Adds or updates a message. Different screens read the list and the pages, so both are always written. */
export function upsertChatMessageToCaches(
  cache: QueryClient,
  sessionId: string,
  message: ChatMessage,
  { seedIfMissing = false }: { seedIfMissing?: boolean } = {},
): void {
  writeEntry<ChatMessage[]>(cache, chatKeys.messages(sessionId), (messages) => {
    if (messages) return upsertIntoList(messages, message)
    return seedIfMissing ? [message] : undefined
  })
  writeEntry<ChatPages>(cache, chatKeys.messagesPage(sessionId), (data) => {
    if (data && data.pages.length > 0) return upsertIntoPages(data, message)
    return seedIfMissing ? seedPage(message) : data
  })
}

/** Changes a session's messages in all caches. `change` must return the same list if it changes nothing. */
export function changeChatMessages(
  cache: QueryClient,
  sessionId: string,
  change: (messages: ChatMessage[]) => ChatMessage[],
): void {
  writeEntry<ChatMessage[]>(cache, chatKeys.messages(sessionId), (messages) => messages && change(messages))
  writeEntry<ChatPages>(cache, chatKeys.messagesPage(sessionId), (data) => data && mapPages(data, change))
}

export function removeChatMessageFromCaches(cache: QueryClient, sessionId: string, messageId: string): void {
  changeChatMessages(cache, sessionId, (messages) =>
    holds(messages, messageId) ? messages.filter(({ id }) => id !== messageId) : messages,
  )
}

export function invalidateChatMessageQueries(cache: QueryClient, sessionId: string): void {
  refresh(cache, chatKeys.messages(sessionId))
  refresh(cache, chatKeys.messagesPage(sessionId))
}
