import type { QueryClient } from '@tanstack/react-query'
import type { ChatPages } from './cache/message-cache.ts'
import { chatMessagesPageOptions } from './chat-messages.ts'
import { chatWakeupsOptions, pendingChatTaskOptions } from './chat-side-records.ts'
import { chatKeys } from './keys.ts'
import { isTaskMessageTaskId, taskMessagesOptions } from './task-transcript.ts'

/** The newest answers whose transcripts are read ahead: about what the window shows first. */
const PREFETCH_TAIL_TASK_LIMIT = 3

/** Reads a chat before it is opened, so that it appears without a loading state. Never fails, and reads nothing that is held and fresh. */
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
