import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'

const POLL_MS = 30_000

/** Runtimes that fall silent cause no event, so the list is read again for as long as one may. */
const mayFallSilent = ({ archived_at, runtime_availability }: Agent) =>
  !archived_at && (runtime_availability === 'online' || runtime_availability === 'unstable')

/** Archived agents are part of the list: whoever offers agents looks at `archived_at`. */
export const agentListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.agents(ws),
    queryFn: () => api.listAgents({ workspace_id: ws, include_archived: true }),
    enabled: ws !== '',
    refetchInterval: ({ state }) => (state.data?.some(mayFallSilent) ? POLL_MS : false),
  })

/** One agent. Reads it also when the list has not arrived. */
export const agentDetailOptions = (ws: string, agentId: string) =>
  queryOptions({
    queryKey: workspaceKeys.agent(ws, agentId),
    queryFn: () => api.getAgent(agentId),
    enabled: ws !== '' && agentId !== '',
  })

/** Shows an agent as the server has just answered it. */
export function cacheAgentResponse(
  client: QueryClient,
  ws: string,
  agent: Agent,
  { insertIntoList = true }: { insertIntoList?: boolean } = {},
): void {
  writeEntry<Agent>(client, workspaceKeys.agent(ws, agent.id), agent)
  // A list that was never loaded stays so, or one agent would pass for all of them.
  writeEntry<Agent[]>(client, workspaceKeys.agents(ws), (held) => {
    const at = held?.findIndex(({ id }) => id === agent.id) ?? -1
    if (at >= 0) return held?.with(at, agent)
    return insertIntoList ? held && [...held, agent] : held
  })
}
