import type { ChatMessage } from '@quorvel/core/types/chat.ts'

/** One row of the message list. */
export interface ChatRenderItem {
  /** A reply has the key of the live row that it takes over, so that the row turns into the reply without being mounted again. */
  key: string
  kind: 'message' | 'live'
  message?: ChatMessage
  taskId: string | null
}

const taskKey = (taskId: string) => `task:${taskId}`

/** A person's message also names a run: the one that it started. */
const messageRowKey = ({ role, task_id, id }: ChatMessage): string =>
  role === 'assistant' && task_id ? taskKey(task_id) : `message:${id}`

/** Memoised per message, so that a new message renders no other row. */
const rows = new WeakMap<ChatMessage, ChatRenderItem>()

function rowOf(message: ChatMessage): ChatRenderItem {
  let row = rows.get(message)
  if (!row) {
    row = { key: messageRowKey(message), kind: 'message', message, taskId: message.task_id ?? null }
    rows.set(message, row)
  }
  return row
}

/** The rows of a conversation. `liveTaskId` is the run whose transcript streams and that has no reply yet. */
export function buildChatRows(messages: readonly ChatMessage[], liveTaskId: string | undefined): ChatRenderItem[] {
  const keys = new Set<string>()
  const built = messages
    .filter(({ message_kind }) => message_kind !== 'onboarding_kickoff')
    .map((message) => {
      const row = rowOf(message)
      // Servers may store several messages for one run.
      const unique = keys.has(row.key) ? { ...row, key: `message:${message.id}` } : row
      keys.add(unique.key)
      return unique
    })
  return liveTaskId ? [...built, { key: taskKey(liveTaskId), kind: 'live', taskId: liveTaskId }] : built
}

/** Only the latest reply of a run can have its suggestions made anew. */
export const findLatestAssistantMessageId = (messages: readonly ChatMessage[]): string | undefined =>
  messages.findLast(({ role, task_id }) => role === 'assistant' && task_id)?.id

export const findStarterCardsMessageId = (messages: readonly ChatMessage[]): string | undefined =>
  messages.find(({ role, message_kind }) => role === 'assistant' && message_kind === 'onboarding_opening')?.id

/** Whose answers can be annotated: agents'. Failed and missing answers have no text to select. */
export const isAnnotatableChatMessage = ({ role, message_kind, failure_reason }: ChatMessage): boolean =>
  role === 'assistant' && message_kind !== 'no_response' && !failure_reason
