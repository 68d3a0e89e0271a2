import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import type { ChatWakeup } from '../types/chat.ts'
import type { QuickActionsPending } from './cache/appliers.ts'
import { chatKeys } from './keys.ts'

/** The run that is answering in a chat, and the queue behind it. */
export const pendingChatTaskOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.pendingTask(sessionId),
    queryFn: () => api.getPendingChatTask(sessionId),
    enabled: sessionId !== '',
  })

/** The workspace's chats that are waiting for a reply. */
export const pendingChatTasksOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.pendingTasks(workspaceId),
    queryFn: () => api.listPendingChatTasks(),
    enabled: workspaceId !== '',
  })

/** Whether any chat is waiting for a reply. Shares its cache entry with the list. */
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
    ...withoutEvents,
  })

export const chatWakeupsOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.wakeups(sessionId),
    queryFn: () => api.listChatSessionWakeups(sessionId),
    enabled: sessionId !== '',
  })

/** Wakeups of all chats of the current user. */
export const myChatWakeupsOptions = (workspaceId: string) =>
  queryOptions({
    queryKey: chatKeys.myWakeups(workspaceId),
    queryFn: () => api.listMyChatWakeups(),
    enabled: workspaceId !== '',
  })

const noWakeups: ChatWakeup[] = []

export const useChatWakeups = (sessionId: string | null | undefined): ChatWakeup[] =>
  useQuery(chatWakeupsOptions(sessionId ?? '')).data ?? noWakeups

/** Prompts that the server stores until the composer has restored them. */
export const chatDraftRestoresOptions = (sessionId: string) =>
  queryOptions({
    queryKey: chatKeys.draftRestores(sessionId),
    queryFn: () => api.listChatDraftRestores(sessionId),
    enabled: sessionId !== '',
  })

/**
 * The message whose suggestions are being generated. Never fetched: only events and the person's own request write it.
 */
export const chatQuickActionsPendingOptions = (sessionId: string) =>
  queryOptions<QuickActionsPending | null>({
    queryKey: chatKeys.quickActionsPending(sessionId),
    queryFn: skipToken,
  })
