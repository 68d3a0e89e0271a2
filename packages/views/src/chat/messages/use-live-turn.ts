import { isTaskMessageTaskId, taskMessagesOptions, useTaskMessages } from '@quorvel/core/chat/task-transcript.ts'
import type { ChatMessage, PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'

const hasLines = (messages: TaskMessage[]) => messages.length > 0

/** Returns the run for which the chat is waiting. Only rerenders when the run starts to write, not for each line. */
export function useLiveTurn(messages: readonly ChatMessage[], pendingTask: PendingChatTask | undefined) {
  const pendingTaskId = pendingTask?.task_id
  // The stored reply can arrive before the event that its run has ended.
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
    /** The id of the current run. Only set when its transcript isn't empty. */
    liveTaskId: isLive && hasStarted ? pendingTaskId : undefined,
  }
}
