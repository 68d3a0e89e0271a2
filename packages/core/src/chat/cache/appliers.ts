import type { QueryClient } from '@tanstack/react-query'
import { interruptFetches, refresh, writeEntry } from '../../cache/entries.ts'
import type { ChatQuickAction, PendingChatTask } from '../../types/chat.ts'
import { chatKeys } from '../keys.ts'
import {
  changeChatMessages,
  invalidateChatMessageQueries,
  removeChatMessageFromCaches,
  upsertChatMessageToCaches,
} from './message-cache.ts'
import { removePendingChatTask } from './pending-task.ts'

/** How long a chat shows that suggestions are being generated, if they don't arrive. */
export const QUICK_ACTIONS_PENDING_TIMEOUT_MS = 60_000

export interface QuickActionsPending {
  message_id: string
  task_id?: string
  expires_at: number
}

/** New suggestions could not be generated. The old ones stay visible. */
export interface QuickActionsFailure {
  message_id: string
  at: number
}

export interface ChatDone {
  chat_session_id?: string
  task_id?: string
  message_id?: string
  content?: string
  created_at?: string
  elapsed_ms?: number | null
  message_kind?: string
  quick_actions?: ChatQuickAction[]
  quick_actions_pending?: boolean
}

export function changePendingChatTask(
  cache: QueryClient,
  sessionId: string,
  change: (pending: PendingChatTask | undefined) => PendingChatTask,
): void {
  writeEntry<PendingChatTask>(cache, chatKeys.pendingTask(sessionId), (pending) => pending && change(pending))
}

/** Refetches both message caches of the session and its pending task. */
export function refreshChatSession(cache: QueryClient, sessionId: string): void {
  invalidateChatMessageQueries(cache, sessionId)
  refresh(cache, chatKeys.pendingTask(sessionId))
}

/** Handles the event for a finished reply. */
export function applyChatDoneToCache(cache: QueryClient, done: ChatDone): void {
  const { chat_session_id: sessionId, task_id, message_id, content, quick_actions } = done
  if (!sessionId) return
  if (message_id && (content || quick_actions?.length))
    upsertChatMessageToCaches(cache, sessionId, {
      id: message_id,
      chat_session_id: sessionId,
      role: 'assistant',
      content: content ?? '',
      task_id,
      created_at: done.created_at ?? new Date().toISOString(),
      elapsed_ms: done.elapsed_ms ?? null,
      message_kind: done.message_kind ?? 'message',
      ...(quick_actions && { quick_actions }),
    })
  if (task_id) changePendingChatTask(cache, sessionId, (pending) => removePendingChatTask(pending, task_id))
  const expires_at = Date.now() + QUICK_ACTIONS_PENDING_TIMEOUT_MS
  writeEntry<QuickActionsPending | null>(
    cache,
    chatKeys.quickActionsPending(sessionId),
    done.quick_actions_pending && message_id ? { message_id, task_id, expires_at } : null,
  )
  refreshChatSession(cache, sessionId)
}

export interface ChatQuickActions {
  chat_session_id?: string
  message_id?: string
  quick_actions?: ChatQuickAction[]
  failed?: boolean
}

/** Handles the event with a reply's suggestions, which can be empty. */
export async function applyChatQuickActionsToCache(cache: QueryClient, payload: ChatQuickActions): Promise<void> {
  const { chat_session_id: sessionId, message_id, failed } = payload
  const quick_actions = payload.quick_actions ?? []
  if (!sessionId || !message_id) return
  if (quick_actions.length > 0) {
    // The response to a running request would restore the old suggestions, so the request is cancelled.
    // `invalidateChatMessageQueries` starts it again.
    interruptFetches(cache, [chatKeys.messages(sessionId), chatKeys.messagesPage(sessionId)])
    changeChatMessages(cache, sessionId, (messages) =>
      messages.some(({ id }) => id === message_id)
        ? messages.map((message) => (message.id === message_id ? { ...message, quick_actions } : message))
        : messages,
    )
    invalidateChatMessageQueries(cache, sessionId)
  }
  writeEntry<QuickActionsPending | null>(cache, chatKeys.quickActionsPending(sessionId), (pending) =>
    pending && pending.message_id !== message_id ? pending : null,
  )
  if (failed)
    writeEntry<QuickActionsFailure>(cache, chatKeys.quickActionsFailure(sessionId), { message_id, at: Date.now() })
}

export interface ChatCancelFinalized extends Omit<ChatDone, 'quick_actions' | 'quick_actions_pending'> {
  outcome?: string
  initiator_user_id?: string
}

/** Handles the end of a cancelled run: its text was kept as a reply, or the message that started it was taken back. */
export function applyChatCancelFinalizedToCache(
  cache: QueryClient,
  cancelled: ChatCancelFinalized,
  userId: string | undefined,
): void {
  const { chat_session_id: sessionId, task_id, message_id, outcome, initiator_user_id } = cancelled
  if (!sessionId) return
  if (outcome === 'stopped') {
    const { content, elapsed_ms, created_at, message_kind } = cancelled
    applyChatDoneToCache(cache, {
      chat_session_id: sessionId,
      task_id,
      message_id,
      content,
      elapsed_ms,
      created_at,
      message_kind,
    })
  } else if (outcome === 'restored') {
    if (message_id) removeChatMessageFromCaches(cache, sessionId, message_id)
    if (task_id) changePendingChatTask(cache, sessionId, (pending) => removePendingChatTask(pending, task_id))
    refreshChatSession(cache, sessionId)
    // Only the author gets the text back in their composer.
    if (userId && initiator_user_id === userId) refresh(cache, chatKeys.draftRestores(sessionId))
  }
}

/** Refetches the list of chats that are waiting for a reply. */
export function refetchPendingChatAggregate(cache: QueryClient, ws: string | null): void {
  if (ws) refresh(cache, chatKeys.pendingTasks(ws))
}
