/*
 * Reads and changes tool servers at two levels: the workspace's library and the servers assigned
 * to one agent. Each mutation passes on the keys of the lists that its change can affect. Updating
 * or deleting a library server names the agents' prefix too, because agents may have that server
 * assigned.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { useSecretWrite } from '../workspace/use-secret-write.ts'

/** Keys of the tool servers that are assigned to agents. */
export const agentMcpServerKeys = {
  /** The prefix of the entries of all agents. */
  all: () => ['agents'] as const,
  // Starts with the key from all(), so a match by prefix on that key also covers this agent's
  // list.
  of: (agentId: string) => ['agents', agentId, 'mcp-servers'] as const,
}

/** The workspace's library. Agents only get the servers that are assigned to them. */
export const workspaceMcpServersOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.mcpServers(ws),
    queryFn: () => api.listWorkspaceMcpServers(ws),
    enabled: ws !== '',
    ...withoutEvents, // not every server reports these changes
  })

/**
 * An empty id keeps the query disabled, so it does not fetch by itself before an agent is known.
 */
export const agentMcpServersOptions = (agentId: string) =>
  queryOptions({
    queryKey: agentMcpServerKeys.of(agentId),
    queryFn: () => api.listAgentMcpServers(agentId),
    enabled: agentId !== '',
    ...withoutEvents,
  })

/**
 * Only the library's key is passed on, since a new server is not yet assigned to an agent.
 */
export const useCreateWorkspaceMcpServer = (ws: string) =>
  useSecretWrite(
    ({ name, config }: { name: string; config: unknown }) =>
      createListed('createWorkspaceMcpServer', [ws, name, config], (here) => here.listWorkspaceMcpServers(ws)),
    [workspaceKeys.mcpServers(ws)],
  )

/**
 * A change carries a name, a config or both. The type rejects one with neither.
 */
type ServerChange = { serverId: string } & ({ name: string } | { config: unknown })

/**
 * serverId is split off, so the change passed to the API holds just the new name or config.
 */
export const useUpdateWorkspaceMcpServer = (ws: string) =>
  useSecretWrite(
    ({ serverId, ...change }: ServerChange) => api.updateWorkspaceMcpServer(ws, serverId, change),
    [workspaceKeys.mcpServers(ws), agentMcpServerKeys.all()],
  )

export const useDeleteWorkspaceMcpServer = (ws: string) =>
  useRefreshingMutation(
    (serverId: string) => api.deleteWorkspaceMcpServer(ws, serverId),
    [workspaceKeys.mcpServers(ws), agentMcpServerKeys.all()],
  )

/** A mutation that changes an agent's assigned servers. */
export const useAgentMcpMutation = <Variables, Answer>(
  agentId: string,
  call: (variables: Variables) => Promise<Answer>,
) => useRefreshingMutation(call, [agentMcpServerKeys.of(agentId)])

/**
 * The hook fixes the agent, and each call names the server, so one hook can add several.
 */
export const useAddAgentMcpServer = (agentId: string) =>
  useAgentMcpMutation(agentId, (serverId: string) => api.addAgentMcpServer(agentId, serverId))

export const useSetAgentMcpServerEnabled = (agentId: string) =>
  useAgentMcpMutation(agentId, ({ serverId, enabled }: { serverId: string; enabled: boolean }) =>
    api.setAgentMcpServerEnabled(agentId, serverId, enabled),
  )

export const useRemoveAgentMcpServer = (agentId: string) =>
  useAgentMcpMutation(agentId, (serverId: string) => api.removeAgentMcpServer(agentId, serverId))
