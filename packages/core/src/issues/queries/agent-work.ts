import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { agentTasksKeys, taskContextReceiptKeys, workspaceWorkingAgentsKeys } from '../../agents/keys.ts'
import { api } from '../../api/client.ts'

/** Runs start and end too often to send an event for each of these lists. */
const refetchedOnFocus = { staleTime: 30_000, gcTime: 300_000, refetchOnWindowFocus: true }

/** Agents that are working: in the workspace, on the user's own issues, or on the children of one issue. */
export const workspaceWorkingAgentsOptions = (
  ws: string,
  type?: string,
  mineRelation?: string | null,
  parentIssueId?: string | null,
) =>
  queryOptions({
    queryKey: [...workspaceWorkingAgentsKeys.all(ws), type ?? null, mineRelation ?? null, parentIssueId ?? null],
    queryFn: () => api.getWorkspaceWorkingAgents(type, mineRelation, parentIssueId),
    enabled: ws !== '',
    ...refetchedOnFocus,
  })

/** An agent's runs, newest first. */
export const agentTasksOptions = (ws: string, agentId: string) =>
  infiniteQueryOptions({
    queryKey: [...agentTasksKeys.of(ws, agentId), 'pages'],
    queryFn: ({ pageParam, signal }) => api.listAgentTasksPage(agentId, { before: pageParam, signal }),
    initialPageParam: null as string | null,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    enabled: ws !== '' && agentId !== '',
    ...refetchedOnFocus,
  })

/** The context that an agent received at the start of a run, and whether it was loaded. */
export const taskContextReceiptOptions = (ws: string, taskId: string) =>
  queryOptions({
    queryKey: taskContextReceiptKeys.one(ws, taskId),
    queryFn: () => api.getTaskContextReceipt(taskId),
    enabled: ws !== '' && taskId !== '',
    ...refetchedOnFocus,
  })
