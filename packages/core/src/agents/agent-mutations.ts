import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { cacheAgentResponse } from './agent-list.ts'

export interface AgentUpdate {
  agentId: string
  changes: Partial<Agent>
}

/**
 * Updates an agent. The cached list and detail change at once and are rolled back if the request fails. The caller
 * reports failures.
 */
export function useUpdateAgent() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ agentId, changes }: AgentUpdate) => api.updateAgent(agentId, changes),
    onMutate({ agentId, changes }) {
      // `runtime_bound` is derived by the server, so it is written to the cache but never sent.
      const written =
        'runtime_id' in changes ? { ...changes, runtime_bound: Boolean(changes.runtime_id?.trim()) } : changes
      return [
        beginEntryWrite<Agent[]>(client, workspaceKeys.agents(ws), (held) =>
          held?.map((agent) => (agent.id === agentId ? { ...agent, ...written } : agent)),
        ),
        beginEntryWrite<Agent>(client, workspaceKeys.agent(ws, agentId), (held) => held && { ...held, ...written }),
      ]
    },
    onSuccess: (agent) => cacheAgentResponse(client, ws, agent, { insertIntoList: false }),
    onError: (_error, _update, writes) => writes?.forEach((write) => write.undo()),
    onSettled: (_answer, _error, _update, writes) => writes?.forEach((write) => write.end()),
  })
}

/** A mutation after which the agents are refetched, because only the server knows how it changes them. */
const useAgentWrite = <Variables, Answer>(mutationFn: (variables: Variables) => Promise<Answer>) =>
  useRefreshingMutation(mutationFn, [workspaceKeys.agents(useWorkspaceId())])

/** Resolves to the number of cancelled runs. */
export const useCancelAgentTasks = () => useAgentWrite((agentId: string) => api.cancelAgentTasks(agentId))

/** Archives or restores an agent. */
export const useSetAgentArchived = () =>
  useAgentWrite(({ agentId, archived }: { agentId: string; archived: boolean }) =>
    archived ? api.archiveAgent(agentId) : api.restoreAgent(agentId),
  )

interface AgentBatch {
  agentIds: readonly string[]
  request: (agentId: string) => Promise<unknown>
}

/** Sends one request for each agent, all at once. Resolves to the failures, in the order of the ids. */
export const useAgentBatch = () =>
  useAgentWrite(async ({ agentIds, request }: AgentBatch): Promise<unknown[]> => {
    const results = await Promise.allSettled(agentIds.map(request))
    return results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []))
  })
