import { pendingChatTasksOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useQuery } from '@tanstack/react-query'

interface PendingChat {
  task_id: string
  chat_session_id: string
}

const none: ReadonlyMap<string, PendingChat> = new Map()
const byChat = ({ tasks }: { tasks: readonly PendingChat[] }): ReadonlyMap<string, PendingChat> =>
  new Map(tasks.map((task) => [task.chat_session_id, task]))

/** Returns the chats with a queued or running agent by their id, with the id of the run to cancel. */
export const usePendingChats = (ws: string): ReadonlyMap<string, PendingChat> =>
  useQuery({ ...pendingChatTasksOptions(ws), select: byChat }).data ?? none
