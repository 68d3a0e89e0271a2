import { queryOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'

const POLL_MS = 30_000

/** The server sends no event when a runtime goes offline, so the list is polled while any agent's runtime may do so. */
const mayFallSilent = ({ archived_at, runtime_availability }: Agent) =>
  !archived_at && (runtime_availability === 'online' || runtime_availability === 'unstable')

/** All agents of a workspace, including archived ones. Callers filter by `archived_at`. */
export const agentListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.agents(ws),
    queryFn: () => api.listAgents({ workspace_id: ws, include_archived: true }),
    enabled: ws !== '',
    refetchInterval: ({ state }) => (state.data?.some(mayFallSilent) ? POLL_MS : false),
  })

/** One agent, fetched by itself, so that its page need not wait for the list. */
export const agentDetailOptions = (ws: string, agentId: string) =>
  queryOptions({
    queryKey: workspaceKeys.agent(ws, agentId),
    queryFn: () => api.getAgent(agentId),
    enabled: ws !== '' && agentId !== '',
  })

/** Returns a function that reads the agent from the cache, or from the server if the cached list is out of date. */
export function useReadAgent(agent: Agent): () => Promise<Agent> {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return async () => (await client.fetchQuery(agentListOptions(ws))).find(({ id }) => id === agent.id) ?? agent
}

/** Writes an agent from a server response into the cache. */
export function cacheAgentResponse(
  client: QueryClient,
  ws: string,
  agent: Agent,
  { insertIntoList = true }: { insertIntoList?: boolean } = {},
): void {
  writeEntry<Agent>(client, workspaceKeys.agent(ws, agent.id), agent)
  // A list that isn't cached stays uncached, because a list with only this agent would look complete.
  writeEntry<Agent[]>(client, workspaceKeys.agents(ws), (held) => {
    const at = held?.findIndex(({ id }) => id === agent.id) ?? -1
    if (at >= 0) return held?.with(at, agent)
    return insertIntoList ? held && [...held, agent] : held
  })
}
