import { api } from '../api/client.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { chatKeys } from './keys.ts'

/** Takes the chats to mark. Those that could be marked stay so when another one fails. */
// placeholder: marking as read at once, before the server has answered
export const useMarkAllChatSessionsRead = () =>
  useRefreshingMutation(
    async (sessionIds: string[]) => {
      const answers = await Promise.allSettled(sessionIds.map((id) => api.markChatSessionRead(id)))
      const refusal = answers.find((answer) => answer.status === 'rejected')
      if (refusal) throw refusal.reason
    },
    [chatKeys.sessions(useWorkspaceId())],
  )
