import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import type { AgentTask } from '../types/task.ts'
import { agentActivityKeys, agentRunCountsKeys, agentTaskSnapshotKeys } from './keys.ts'

// These queries load data of the whole workspace at once, so that a list of agents needs no request per agent.

/** The workspace's active and recently finished runs. */
export const agentTaskSnapshotOptions = (ws: string) =>
  queryOptions({
    queryKey: agentTaskSnapshotKeys.list(ws),
    queryFn: () => api.listAgentTaskSnapshot(),
    enabled: ws !== '',
  })

/** Updates a run's status in the cache at once. The next refetch would show it only a second later. */
export function moveTaskInSnapshot(client: QueryClient, ws: string, taskId: string, status: AgentTask['status']): void {
  writeEntry<AgentTask[]>(client, agentTaskSnapshotKeys.list(ws), (held) => {
    const at = held?.findIndex(({ id }) => id === taskId) ?? -1
    const task = held?.[at]
    return task ? held?.with(at, { ...task, status }) : held
  })
}

/** The number of runs in the last 30 days, by agent and day. */
export const agentActivity30dOptions = (ws: string) =>
  queryOptions({
    queryKey: agentActivityKeys.last30d(ws),
    queryFn: () => api.listAgentActivity(),
    enabled: ws !== '',
  })

/** The number of runs in the last 30 days, by agent. An agent without an entry had none. */
export const agentRunCounts30dOptions = (ws: string) =>
  queryOptions({
    queryKey: agentRunCountsKeys.last30d(ws),
    queryFn: () => api.listAgentRunCounts(),
    enabled: ws !== '',
  })
