/*
 * Reads and changes the workspace's library of tool servers and the servers given to agents.
 * Changes refresh the affected lists once the request settles, so a failed request also brings
 * back the server's state. Renaming, reconfiguring or deleting a library server touches the lists
 * of agents too, while a change to one agent refreshes just that agent's list.
 */
import { queryOptions, useMutation, useQueryClient, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { inRefreshBatch, refresh } from '../../cache/entries.ts'
import { workspaceKeys } from '../keys.ts'

/** The tool servers that an agent has been given. */
export const agentMcpServerKeys = {
  /** Of all agents. */
  all: () => ['agents'] as const,
  // Has to start with the key of `all`, because refreshing by that prefix is how a library change
  // reaches the lists of agents.
  of: (agentId: string) => ['agents', agentId, 'mcp-servers'] as const,
}

/** The workspace's library. No agent has a server of it until one is given it. */
export const workspaceMcpServersOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.mcpServers(ws),
    queryFn: () => api.listWorkspaceMcpServers(ws),
    enabled: ws !== '',
  })

export const agentMcpServersOptions = (agentId: string) =>
  queryOptions({
    queryKey: agentMcpServerKeys.of(agentId),
    queryFn: () => api.listAgentMcpServers(agentId),
    enabled: agentId !== '',
  })

function refreshAll(client: QueryClient, keys: readonly QueryKey[]): void {
  inRefreshBatch(client, () => keys.forEach((key) => refresh(client, key)), { atOnce: true })
}

export function useCreateWorkspaceMcpServer(ws: string) {
  const client = useQueryClient()
  return useMutation({
    mutationFn: ({ name, config }: { name: string; config: unknown }) => api.createWorkspaceMcpServer(ws, name, config),
    // The lists of agents can stay as they are, since no agent has the new server yet.
    onSettled: () => refresh(client, workspaceKeys.mcpServers(ws)),
  })
}

type ServerChange = { serverId: string } & ({ name: string } | { config: unknown })

/** Ends once every list that names the server shows it as it is now. */
export function useUpdateWorkspaceMcpServer(ws: string) {
  const client = useQueryClient()
  const keys = [workspaceKeys.mcpServers(ws), agentMcpServerKeys.all()]
  return useMutation({
    // `serverId` only addresses the server; the remaining fields are sent as the change.
    mutationFn: ({ serverId, ...change }: ServerChange) => api.updateWorkspaceMcpServer(ws, serverId, change),
    // The mutation stays pending until this promise resolves, so callers that await it continue
    // after the refetches.
    async onSettled() {
      refreshAll(client, keys)
      // Must come after `refreshAll`, because it finds only the fetches that are already running.
      // Both keys match as prefixes, so this covers the lists of several agents.
      const running = keys.flatMap((queryKey) => client.getQueryCache().findAll({ queryKey, fetchStatus: 'fetching' }))
      // `allSettled` keeps a failed refetch from turning a successful update into an error.
      // Queries without a promise are left out.
      await Promise.allSettled(running.flatMap(({ promise }) => promise ?? []))
    },
  })
}

export function useDeleteWorkspaceMcpServer(ws: string) {
  const client = useQueryClient()
  return useMutation({
    mutationFn: (serverId: string) => api.deleteWorkspaceMcpServer(ws, serverId),
    // Agents may have had the deleted server, so their lists are refreshed along with the library.
    onSettled: () => refreshAll(client, [workspaceKeys.mcpServers(ws), agentMcpServerKeys.all()]),
  })
}

/** Any call that changes which servers an agent has. */
export function useAgentMcpMutation<Variables, Answer>(
  agentId: string,
  call: (variables: Variables) => Promise<Answer>,
) {
  const client = useQueryClient()
  // `call` should change this agent only, as the lists of other agents aren't refreshed.
  return useMutation({ mutationFn: call, onSettled: () => refresh(client, agentMcpServerKeys.of(agentId)) })
}

export const useAddAgentMcpServer = (agentId: string) =>
  useAgentMcpMutation(agentId, (serverId: string) => api.addAgentMcpServer(agentId, serverId))

export const useSetAgentMcpServerEnabled = (agentId: string) =>
  useAgentMcpMutation(agentId, ({ serverId, enabled }: { serverId: string; enabled: boolean }) =>
    api.setAgentMcpServerEnabled(agentId, serverId, enabled),
  )

export const useRemoveAgentMcpServer = (agentId: string) =>
  useAgentMcpMutation(agentId, (serverId: string) => api.removeAgentMcpServer(agentId, serverId))
