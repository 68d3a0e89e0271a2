import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { cacheAgentResponse } from './agent-list.ts'

export interface AgentUpdate {
  agentId: string
  changes: Partial<Agent>
}

type ChangeAgent = (held: Agent) => Agent

const inList = (id: string, change: ChangeAgent) => (held: Agent[] | undefined) =>
  held?.map((agent) => (agent.id === id ? change(agent) : agent))
const alone = (change: ChangeAgent) => (held: Agent | undefined) => held && change(held)

/** Restores only the fields that still hold the optimistic value, so that newer server data is kept. */
const withoutWritten =
  (written: Partial<Agent>, previous: Agent): ChangeAgent =>
  (held) => {
    const next: Record<string, unknown> = { ...held }
    for (const name of Object.keys(written) as (keyof Agent)[]) {
      if (JSON.stringify(held[name]) !== JSON.stringify(written[name])) continue
      if (Object.hasOwn(previous, name)) next[name] = previous[name]
      else delete next[name]
    }
    return next as unknown as Agent
  }

/**
 * Updates an agent. The cached list and detail change at once and are rolled back if the request fails. The caller
 * reports failures.
 */
export function useUpdateAgent() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const list = workspaceKeys.agents(ws)
  return useWorkspaceMutation({
    mutationFn: ({ agentId, changes }: AgentUpdate) => api.updateAgent(agentId, changes),
    onMutate({ agentId, changes }) {
      const detail = workspaceKeys.agent(ws, agentId)
      // `runtime_bound` is derived by the server, so it is written to the cache but never sent.
      const written =
        'runtime_id' in changes ? { ...changes, runtime_bound: Boolean(changes.runtime_id?.trim()) } : changes
      const previous = {
        inList: client.getQueryData<Agent[]>(list)?.find(({ id }) => id === agentId),
        alone: client.getQueryData<Agent>(detail),
      }
      const apply: ChangeAgent = (held) => ({ ...held, ...written })
      const writes = [
        beginEntryWrite<Agent[]>(client, list, inList(agentId, apply)),
        beginEntryWrite<Agent>(client, detail, alone(apply)),
      ]
      return {
        undo() {
          if (previous.inList)
            writeEntry<Agent[]>(client, list, inList(agentId, withoutWritten(written, previous.inList)))
          if (previous.alone) writeEntry<Agent>(client, detail, alone(withoutWritten(written, previous.alone)))
        },
        end: () => writes.forEach((write) => write.end()),
      }
    },
    onSuccess: (agent) => cacheAgentResponse(client, ws, agent, { insertIntoList: false }),
    onError: (_error, _update, begun) => begun?.undo(),
    onSettled: (_answer, _error, _update, begun) => begun?.end(),
  })
}

/** Resolves to the number of cancelled runs. */
export function useCancelAgentTasks() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (agentId: string) => api.cancelAgentTasks(agentId),
    onSuccess: () => refresh(client, workspaceKeys.agents(ws)),
  })
}

/** Archives or restores an agent. */
export function useSetAgentArchived() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ agentId, archived }: { agentId: string; archived: boolean }) =>
      archived ? api.archiveAgent(agentId) : api.restoreAgent(agentId),
    onSuccess: () => refresh(client, workspaceKeys.agents(ws)),
  })
}

interface AgentBatch {
  agentIds: readonly string[]
  request: (agentId: string) => Promise<unknown>
}

/** Sends one request for each agent, all at once. Resolves to the failures, in the order of the ids. */
export function useAgentBatch() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    async mutationFn({ agentIds, request }: AgentBatch): Promise<unknown[]> {
      const results = await Promise.allSettled(agentIds.map(request))
      return results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []))
    },
    onSettled: () => refresh(client, workspaceKeys.agents(ws)),
  })
}
