import type { ChatMessage } from '@quorvel/core/types/chat.ts'

/** A row of the message list: either a stored message or the reply that is being written. */
export interface ChatRenderItem {
  /**
   * A stored reply has the same key as the row in which it was written. React therefore keeps that row instead of
   * mounting a new one.
   */
  key: string
  kind: 'message' | 'live'
  message?: ChatMessage
  taskId: string | null
}

const taskKey = (taskId: string) => `task:${taskId}`

/**
 * Returns the key of a message's row. Only replies use the id of their run, because the user's message that started the
 * run has the same one.
 */
const messageRowKey = ({ role, task_id, id }: ChatMessage): string =>
  role === 'assistant' && task_id ? taskKey(task_id) : `message:${id}`

/** Caches the row of each message, so that a new message doesn't rerender the others. */
const rows = new WeakMap<ChatMessage, ChatRenderItem>()

function rowOf(message: ChatMessage): ChatRenderItem {
  let row = rows.get(message)
  if (!row) {
    row = { key: messageRowKey(message), kind: 'message', message, taskId: message.task_id ?? null }
    rows.set(message, row)
  }
  return row
}

/**
 * Creates the rows of a chat. `liveTaskId` is the current run, if it has started to write but has no stored reply yet.
 */
export function buildChatRows(messages: readonly ChatMessage[], liveTaskId: string | undefined): ChatRenderItem[] {
  const keys = new Set<string>()
  const built = messages
    .filter(({ message_kind }) => message_kind !== 'onboarding_kickoff')
    .map((message) => {
      const row = rowOf(message)
      // The server can store several messages for one run. Only the first one uses the run's key.
      const unique = keys.has(row.key) ? { ...row, key: `message:${message.id}` } : row
      keys.add(unique.key)
      return unique
    })
  return liveTaskId ? [...built, { key: taskKey(liveTaskId), kind: 'live', taskId: liveTaskId }] : built
}

/** Returns the id of the latest reply. Suggestions can only be regenerated for this one. */
export const findLatestAssistantMessageId = (messages: readonly ChatMessage[]): string | undefined =>
  messages.findLast(({ role, task_id }) => role === 'assistant' && task_id)?.id

export const findStarterCardsMessageId = (messages: readonly ChatMessage[]): string | undefined =>
  messages.find(({ role, message_kind }) => role === 'assistant' && message_kind === 'onboarding_opening')?.id

/**
 * Whether the user can annotate a message. This is only possible for agents' replies, and not if they have failed or
 * are empty.
 */
export const isAnnotatableChatMessage = ({ role, message_kind, failure_reason }: ChatMessage): boolean =>
  role === 'assistant' && message_kind !== 'no_response' && !failure_reason
