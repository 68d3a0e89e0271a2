/*
 * Manages a workspace's library of tool servers and their assignment to agents. Servers are
 * records of their own, while an assignment is a row in links from agent to server with its own
 * enabled value. Responses about servers pass through show, which leaves out the configuration.
 * Changes to an agent's assignments run through assign, which checks the right, writes, announces
 * and returns the new list within one commit.
 */
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { flag, readFields, record, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, inWorkspace } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, remove, tell } from '../engine/write.ts'
import { agents } from './agents.ts'

/** A tool server in the workspace's library. Its configuration can contain keys and is never sent to clients. */
export interface ToolServer extends Stored {
  workspace_id: string
  name: string
  config: Record<string, unknown>
}
export const toolServers = records<ToolServer>('mcp_server', 'tool server')
/**
 * The kind that marks such rows in links, where from_id is the agent and to_id the server.
 */
export const assigned = 'agent_mcp_server'

/**
 * An explicit type wins. A configuration with just a url counts as 'http', and one with neither as
 * 'stdio'.
 */
const transportOf = ({ config }: ToolServer) =>
  typeof config['type'] === 'string' ? config['type'] : typeof config['url'] === 'string' ? 'http' : 'stdio'

/**
 * Takes single values from the configuration instead of spreading it, which keeps keys out of the
 * response. A server counts as enabled unless its configuration says false, and agent_count
 * includes agents for which the assignment is switched off.
 */
const show = (store: Store, server: ToolServer) => ({
  id: server.id,
  name: server.name,
  transport: transportOf(server),
  enabled: server.config['enabled'] !== false,
  agent_count:
    store.db.get<{ count: number }>('SELECT count(*) AS count FROM links WHERE kind = ? AND to_id = ?', [
      assigned,
      server.id,
    ])?.count ?? 0,
})

const news = () => [{ type: 'mcp_server:changed', payload: {} }]

const found = (call: WorkspaceCall, id = call.params['serverId']): ToolServer => findHere(call, toolServers, id)

function checkName({ store, workspace }: WorkspaceCall, name: string, id?: string) {
  const other = toolServers.list(store, { workspaceId: workspace.id }).find((server) => server.name === name)
  // On an update, id is the server itself, so saving it under its present name is no conflict. On
  // creation id is missing and any server with the name conflicts. Names are compared exactly,
  // including case.
  if (other && other.id !== id) refuse(409, 'There is already a tool server with this name.', { code: 'name_taken' })
}

const agentOf = (call: WorkspaceCall, changes: boolean): string => {
  const agent = findHere(call, agents)
  // Reading needs no more than finding the agent, while changing requires an admin or the agent's
  // owner.
  if (changes && !atLeast(call, 'admin') && agent.owner_id !== call.userId) forbidden('change this agent')
  return agent.id
}

/**
 * The assignment's enabled value replaces the one from show, so the list tells what is set for
 * this agent. The database returns JSON true as 1, hence the comparison. Links whose server no
 * longer exists are skipped.
 */
const serversOf = ({ store }: WorkspaceCall, agentId: string) =>
  store.db
    .all<{ to_id: string; enabled: number }>(
      `SELECT to_id, document ->> 'enabled' AS enabled FROM links WHERE kind = ? AND from_id = ? ORDER BY created_at`,
      [assigned, agentId],
    )
    .flatMap(({ to_id, enabled }) => {
      const server = toolServers.find(store, to_id)
      return server ? [{ ...show(store, server), enabled: enabled === 1 }] : []
    })

function assign(call: WorkspaceCall, write: (agentId: string) => void) {
  return call.store.commit(() => {
    // Checks the right before write runs, so the callers below don't need a check of their own.
    const agentId = agentOf(call, true)
    write(agentId)
    tell(call, [{ type: 'agent:updated', payload: { agent_id: agentId } }])
    return serversOf(call, agentId)
  })
}

export const toolServerRoutes = [
  forMembers('GET /api/workspaces/:workspaceId/mcp-servers', ({ store, workspace }) =>
    toolServers.list(store, { workspaceId: workspace.id }).map((server) => show(store, server)),
  ),
  forAdmins('POST /api/workspaces/:workspaceId/mcp-servers', (call) => {
    const input = readFields({ name: text(1, 100), config: record }, call.body, true) as Pick<
      ToolServer,
      'name' | 'config'
    >
    checkName(call, input.name)
    return show(call.store, insert<ToolServer>(call, toolServers, { ...input, workspace_id: call.workspace.id }, news))
  }),
  forAdmins('PUT /api/workspaces/:workspaceId/mcp-servers/:serverId', (call) => {
    const input = readFields({ name: text(1, 100), config: record }, call.body, false) as Partial<ToolServer>
    const { id } = found(call)
    // A name is optional on update, so it is compared just when one is sent.
    if (input.name) checkName(call, input.name, id)
    return show(call.store, change(call, toolServers, id, { fields: () => input, announce: news }))
  }),
  forAdmins('DELETE /api/workspaces/:workspaceId/mcp-servers/:serverId', (call) =>
    call.store.commit(() => {
      const { id } = remove(call, toolServers, found(call).id, { announce: news })
      // Deletes the assignments in the same commit as the server; otherwise agents would keep
      // links to a server that is gone.
      call.store.db.run('DELETE FROM links WHERE kind = ? AND to_id = ?', [assigned, id])
    }),
  ),

  forMembers('GET /api/agents/:id/mcp-servers', (call) => serversOf(call, agentOf(call, false))),
  inWorkspace('POST /api/agents/:id/mcp-servers', (call) => {
    // Looks the server up before assigning it, so an unknown id never becomes a link.
    const { id } = found(call, readFields({ server_id: text(1) }, call.body, true)['server_id'] as string)
    // OR IGNORE skips a row that conflicts with an existing link, which then keeps its enabled
    // value: assigning a server again doesn't switch it back on.
    return assign(call, (agentId) =>
      call.store.db.run(
        `INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at, document) VALUES (?, ?, ?, ?, '{"enabled":true}')`,
        [assigned, agentId, id, call.store.now()],
      ),
    )
  }),
  inWorkspace('DELETE /api/agents/:id/mcp-servers/:serverId', (call) =>
    assign(call, (agentId) =>
      call.store.db.run('DELETE FROM links WHERE kind = ? AND from_id = ? AND to_id = ?', [
        assigned,
        agentId,
        call.params['serverId'] ?? '',
      ]),
    ),
  ),
  inWorkspace('PUT /api/agents/:id/mcp-servers/:serverId/enabled', (call) => {
    const { enabled } = readFields({ enabled: flag }, call.body, true)
    // For a server that isn't assigned, the update matches no row and creates none, and the reply
    // is the unchanged list.
    return assign(call, (agentId) =>
      call.store.db.run('UPDATE links SET document = ? WHERE kind = ? AND from_id = ? AND to_id = ?', [
        JSON.stringify({ enabled }),
        assigned,
        agentId,
        call.params['serverId'] ?? '',
      ]),
    )
  }),
]
