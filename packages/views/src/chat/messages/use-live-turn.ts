import { isTaskMessageTaskId, taskMessagesOptions, useTaskMessages } from '@quorvel/core/chat/task-transcript.ts'
import type { ChatMessage, PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'

const hasLines = (messages: TaskMessage[]) => messages.length > 0

/** The run that the chat waits for. Renders when it begins to say something, and not for each line. */
export function useLiveTurn(messages: readonly ChatMessage[], pendingTask: PendingChatTask | undefined) {
  const pendingTaskId = pendingTask?.task_id
  // The reply can arrive before the news that its run has ended.
  const isPersisted = messages.some(({ role, task_id }) => role === 'assistant' && task_id === pendingTaskId)
  const isLive = isTaskMessageTaskId(pendingTaskId) && !isPersisted
  useTaskMessages(pendingTaskId, isLive, isLive)
  const { data: hasStarted = false } = useQuery({
    ...taskMessagesOptions(pendingTaskId ?? ''),
    enabled: isLive,
    select: hasLines,
  })
  return {
    pendingTaskId,
    showStatusPill: isLive,
    /** Set once its transcript has something to show. */
    liveTaskId: isLive && hasStarted ? pendingTaskId : undefined,
  }
}
