import { z } from 'zod'
import type { Http } from '../http.ts'
import { maybe, record, text } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

/** A tool server of the workspace's library. Its configuration can be written but is never returned. */
export type WorkspaceMcpServer = z.infer<typeof WorkspaceMcpServerSchema>
export const WorkspaceMcpServerSchema = record({
  id: z.string(),
  name: text,
  transport: text,
  enabled: maybe(z.boolean()),
  agent_count: maybe(z.number()),
})
export const WorkspaceMcpServerListSchema = z.array(WorkspaceMcpServerSchema)

const server = orElse(WorkspaceMcpServerSchema, { id: '' })
const servers = orElse(WorkspaceMcpServerListSchema, [])

export function toolServersEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listWorkspaceMcpServers: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/mcp-servers', servers, { workspaceId }),

    /** The new server isn't assigned to any agent yet. */
    createWorkspaceMcpServer: (workspaceId: string, name: string, config: unknown) =>
      create('POST /api/workspaces/:workspaceId/mcp-servers', server, { workspaceId, body: { name, config } }),

    updateWorkspaceMcpServer: (workspaceId: string, serverId: string, update: { name?: string; config?: unknown }) =>
      read('PUT /api/workspaces/:workspaceId/mcp-servers/:serverId', server, { workspaceId, serverId, body: update }),

    deleteWorkspaceMcpServer: (workspaceId: string, serverId: string) =>
      send('DELETE /api/workspaces/:workspaceId/mcp-servers/:serverId', { workspaceId, serverId }),

    listAgentMcpServers: (agentId: string) => read('GET /api/agents/:agentId/mcp-servers', servers, { agentId }),

    addAgentMcpServer: (agentId: string, serverId: string) =>
      read('POST /api/agents/:agentId/mcp-servers', servers, { agentId, body: { server_id: serverId } }),

    removeAgentMcpServer: (agentId: string, serverId: string) =>
      send('DELETE /api/agents/:agentId/mcp-servers/:serverId', { agentId, serverId }),

    setAgentMcpServerEnabled: (agentId: string, serverId: string, enabled: boolean) =>
      read('PUT /api/agents/:agentId/mcp-servers/:serverId/enabled', servers, { agentId, serverId, body: { enabled } }),
  }
}
