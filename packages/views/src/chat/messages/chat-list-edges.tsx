import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import { taskMessagesOptions } from '@quorvel/core/chat/task-transcript.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'
import { CHAT_COLUMN, CHAT_GUTTER } from './chat-column.ts'
import { LIVE_END_ATTR, LIVE_END_ROW_ATTR } from './live-end.ts'
import { TaskStatusPill } from './task-status-pill.tsx'

/** The data that the virtual list passes to its header and footer. */
export interface ChatListContext {
  isFetchingOlderMessages: boolean
  showStatusPill: boolean
  pendingTask: PendingChatTask | undefined
  /** The transcript of the current run. Undefined while it is loading. */
  liveTaskMessages?: readonly TaskMessage[] | undefined
  availability: AgentAvailability | undefined
  /** True if the list has no rows. The footer then marks the end of the list. */
  isEmpty: boolean
}

interface EdgeProps {
  context: ChatListContext
}

const noMessages: readonly TaskMessage[] = []

export function ChatListHeader({ context: { isFetchingOlderMessages } }: EdgeProps) {
  const { t } = useT('chat')
  return (
    <div className="flex min-h-5 items-center justify-center text-caption text-muted-foreground" role="status">
      {isFetchingOlderMessages && <span className="py-2">{t(($) => $.message_list.loading_older)}</span>}
    </div>
  )
}

const ChatListFooter = ({ context }: EdgeProps) => {
  const { showStatusPill, pendingTask, liveTaskMessages = noMessages, availability, isEmpty } = context
  return (
    <div className={cn('pb-5', CHAT_GUTTER)} {...{ [LIVE_END_ATTR]: '' }} {...(isEmpty && { [LIVE_END_ROW_ATTR]: '' })}>
      {showStatusPill && pendingTask && (
        <div className={CHAT_COLUMN}>
          <TaskStatusPill
            key={pendingTask.task_id}
            pendingTask={pendingTask}
            taskMessages={liveTaskMessages}
            availability={availability}
          />
        </div>
      )}
    </div>
  )
}

/**
 * The footer of a chat with a running agent. It subscribes to the transcript itself, so that a new line only rerenders
 * the footer and not the list.
 */
export function LiveChatListFooter({ context }: EdgeProps) {
  const taskId = (context.showStatusPill && context.pendingTask?.task_id) || ''
  const { data } = useQuery({ ...taskMessagesOptions(taskId), enabled: taskId !== '' })
  return <ChatListFooter context={{ ...context, liveTaskMessages: data }} />
}
