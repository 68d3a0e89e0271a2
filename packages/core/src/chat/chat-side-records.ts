import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { ChatWakeup } from '../types/chat.ts'
import type { QuickActionsPending } from './cache/appliers.ts'
import { chatKeys } from './keys.ts'

/** What a chat answers now, and what waits behind it. */
export const pendingChatTaskOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.pendingTask(sessionId),
    queryFn: () => api.getPendingChatTask(sessionId),
    enabled: sessionId !== '',
  })

/** The chats of a workspace that wait for an answer. */
export const pendingChatTasksOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.pendingTasks(workspaceId),
    queryFn: () => api.listPendingChatTasks(),
    enabled: workspaceId !== '',
  })

/** Whether any chat waits for an answer. Shares its entry with the list of them. */
export const hasPendingChatTasksOptions = (workspaceId: string) => ({
  ...pendingChatTasksOptions(workspaceId),
  select: ({ tasks }: { tasks: readonly unknown[] }) => ({ has_pending: tasks.length > 0 }),
})

/** The agents on the quick-agent bar. */
export const chatPinnedAgentsOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.pinnedAgents(workspaceId),
    queryFn: () => api.listPinnedChatAgents(),
    enabled: workspaceId !== '',
  })

export const chatWakeupsOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.wakeups(sessionId),
    queryFn: () => api.listChatSessionWakeups(sessionId),
    enabled: sessionId !== '',
  })

/** The wakeups of all the person's chats. */
export const myChatWakeupsOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.myWakeups(workspaceId),
    queryFn: () => api.listMyChatWakeups(),
    enabled: workspaceId !== '',
  })

const noWakeups: ChatWakeup[] = []

export const useChatWakeups = (sessionId: string | null | undefined): ChatWakeup[] =>
  useQuery(chatWakeupsOptions(sessionId ?? '')).data ?? noWakeups

/** Prompts that the server keeps until the composer has them back. */
export const chatDraftRestoresOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.draftRestores(sessionId),
    queryFn: () => api.listChatDraftRestores(sessionId),
    enabled: sessionId !== '',
  })

/** The message whose suggestions are being made. Only events and a person's own request write it. */
export const chatQuickActionsPendingOptions = (sessionId: string) =>
  queryOptions<QuickActionsPending | null>({
    queryKey: chatKeys.quickActionsPending(sessionId),
    queryFn: skipToken,
  })
