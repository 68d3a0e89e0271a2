import type { InfiniteData, QueryClient } from '@tanstack/react-query'
import { refresh, writeEntry } from '../../cache/entries.ts'
import type { ChatCursor, ChatMessage, ChatMessagesPage } from '../../types/chat.ts'
import { chatKeys } from '../keys.ts'

/** A conversation as the chat reads it: the newest page first, each page with its oldest message first. */
export type ChatPages = InfiniteData<ChatMessagesPage, ChatCursor | null>

/**
 * The same message comes from a send's answer, from an event and from a refetch, in any order. What the cached row has, it keeps;
 * what it lacks is filled in.
 */
function mergeChatMessage(existing: ChatMessage, incoming: ChatMessage): ChatMessage {
  const row = existing as unknown as Record<string, unknown>
  const missing = Object.entries(incoming).filter(([field, value]) => value !== undefined && row[field] === undefined)
  return missing.length === 0 ? existing : { ...existing, ...Object.fromEntries(missing) }
}

/** Adds no row. Answers the same list when nothing changes. */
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

/** Changes the messages of each page, and keeps the identity of whatever stays the same. */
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

/** The one way in for a settled message. Different screens read the list and the pages, so both are always written. */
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

/** Changes a session's messages wherever they are cached. `change` answers the same list when it changes nothing. */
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
