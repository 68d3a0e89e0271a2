import type { ChatMessage, ChatMessagesPage } from '../types/chat.ts'

const idsOf = (messages: readonly ChatMessage[]) => new Set(messages.map(({ id }) => id))

/** All messages of several pages. */
export const messagesOf = (pages: readonly ChatMessagesPage[] = []) => pages.flatMap(({ messages }) => messages)

/**
 * Merges a refetch into the newest cached page. `pages` are the cached pages now, newest first, and `before` the messages that were cached when
 * the request started. What events have added since then is newer than the response.
 */
export function mergeNewestPage(
  pages: readonly ChatMessagesPage[],
  before: readonly ChatMessage[],
  response: ChatMessagesPage,
): ChatMessagesPage {
  const [newest, ...olderPages] = pages
  if (!newest) return response
  const cachedBefore = idsOf(before)
  const received = idsOf(response.messages)
  const addedByEvents = newest.messages.filter(({ id }) => !cachedBefore.has(id) && !received.has(id))

  const isConnected = response.messages.some(({ id }) => cachedBefore.has(id))
  if (!isConnected) return { ...response, messages: [...response.messages, ...addedByEvents] }

  // The response can reach back into older pages, which keep their messages.
  const inOlderPages = idsOf(messagesOf(olderPages))
  const ofThisPage = response.messages.slice(response.messages.findLastIndex(({ id }) => inOlderPages.has(id)) + 1)
  // It can also start in the middle of this page.
  const firstReceived = newest.messages.findIndex(({ id }) => received.has(id))
  const notReceived = newest.messages.slice(0, Math.max(firstReceived, 0))
  // The cursor belongs to the oldest message of the page.
  const keepsOldest = notReceived.length > 0 || olderPages.length > 0
  return {
    ...(keepsOldest ? newest : response),
    messages: [...notReceived, ...ofThisPage, ...addedByEvents],
  }
}
