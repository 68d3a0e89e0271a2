import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { chatKeys } from './keys.ts'

/** The chats of a workspace. Without one nothing is asked. */
export const chatSessionsOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.sessions(workspaceId),
    queryFn: () => api.listChatSessions(),
    enabled: workspaceId !== '',
  })
