import { pendingChatTasksOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useQuery } from '@tanstack/react-query'

interface PendingChat {
  task_id: string
  chat_session_id: string
}

const none: ReadonlyMap<string, PendingChat> = new Map()
const byChat = ({ tasks }: { tasks: readonly PendingChat[] }): ReadonlyMap<string, PendingChat> =>
  new Map(tasks.map((task) => [task.chat_session_id, task]))

/** The chats in which an agent works or is about to, with the run that a stop would end. */
export const usePendingChats = (ws: string): ReadonlyMap<string, PendingChat> =>
  useQuery({ ...pendingChatTasksOptions(ws), select: byChat }).data ?? none
