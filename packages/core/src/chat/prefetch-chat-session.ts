import type { QueryClient } from '@tanstack/react-query'
import type { ChatPages } from './cache/message-cache.ts'
import { chatMessagesPageOptions } from './chat-messages.ts'
import { chatWakeupsOptions, pendingChatTaskOptions } from './chat-side-records.ts'
import { chatKeys } from './keys.ts'
import { isTaskMessageTaskId, taskMessagesOptions } from './task-transcript.ts'

/** How many of the newest replies have their transcripts prefetched: about as many as the window shows first. */
const PREFETCH_TAIL_TASK_LIMIT = 3

/**
 * Prefetches a chat, so that it opens without a loading state. Never rejects, and skips entries that are cached and
 * fresh.
 */
export async function prefetchChatSession(cache: QueryClient, sessionId: string): Promise<void> {
  if (!sessionId) return
  await Promise.all([
    cache.prefetchInfiniteQuery(chatMessagesPageOptions(sessionId)),
    cache.prefetchQuery(pendingChatTaskOptions(sessionId)),
    cache.prefetchQuery(chatWakeupsOptions(sessionId)),
  ])
  const [newest] = cache.getQueryData<ChatPages>(chatKeys.messagesPage(sessionId))?.pages ?? []
  const answers = newest?.messages.toReversed().filter(({ role }) => role === 'assistant') ?? []
  const taskIds = new Set(answers.map(({ task_id }) => task_id).filter(isTaskMessageTaskId))
  await Promise.all(
    [...taskIds].slice(0, PREFETCH_TAIL_TASK_LIMIT).map((id) => cache.prefetchQuery(taskMessagesOptions(id))),
  )
}
