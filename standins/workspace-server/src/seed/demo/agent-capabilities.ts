/*
 * Fills in the agent `fern` and the tools around it. Fern's record is read and written back with
 * an environment, arguments and MCP servers. Then the workspace gets its library of tool servers,
 * some of them linked to fern, and a hidden helper agent on fern's runtime gets a chat with a
 * half-finished draft. Fern must therefore be in the store first.
 */
import { toStoredAgentDraft } from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import { EMPTY_AGENT_DRAFT } from '@quorvel/core/agents/builder/agent-draft.ts'
import { addMessage, chats, createChat } from '../../chat/chats.ts'
import { insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import { assigned, toolServers } from '../../families/tool-servers.ts'
import type { Cast } from './cast.ts'

/**
 * Together with the links written below, these give three states: `wiki` is linked and on, `maps`
 * is linked but switched off in the link, and `payroll` is off in its own config and has no link.
 */
const library = {
  wiki: { url: 'https://wiki.larkfield.example/mcp' },
  maps: { command: 'maps-server', args: ['--region', 'north'] },
  payroll: { url: 'https://payroll.larkfield.example/mcp', enabled: false },
}

/** Adds environment variables, arguments and tool servers to an agent, and an unfinished conversation with the agent builder. */
export function addAgentCapabilities(cast: Cast): void {
  const call = cast.as('mira')
  const { store, workspace } = call
  const fern = agents.find(store, cast.actor('fern').id)
  // Without fern, the library and the builder chat are left out too, since both use her record.
  if (!fern) return
  agents.update(
    store,
    {
      ...fern,
      custom_env: {
        SYNC_TOKEN: 'sk-practice-4711',
        SYNC_URL: 'https://sync.larkfield.example',
        GREETING: 'it’s # late',
      },
      custom_args: ['--verbose', '--note', 'no rush'],
      mcp_config: {
        mcpServers: {
          wiki: { type: 'http', url: 'https://wiki.larkfield.example/fern' },
          database: { command: 'db-tools', args: ['--read-only'], env: { DATABASE: 'practice' } },
        },
        mcp: { notes: { type: 'sse', url: 'https://notes.larkfield.example/events', enabled: false } },
      },
    },
    fern,
  )
  for (const [name, config] of Object.entries(library)) {
    const { id } = insert({ store }, toolServers, { workspace_id: workspace.id, name, config })
    // The switch for one agent is in the link's document, not in the tool server: `enabled` is
    // true for `wiki` and false for `maps`.
    if (name !== 'payroll')
      store.db.run(`INSERT INTO links (kind, from_id, to_id, created_at, document) VALUES (?, ?, ?, ?, ?)`, [
        assigned,
        fern.id,
        id,
        store.now(),
        JSON.stringify({ enabled: name !== 'maps' }),
      ])
  }

  const helper = insert({ store }, agents, {
    workspace_id: workspace.id,
    owner_id: call.userId,
    name: 'Agent builder',
    runtime_id: fern.runtime_id,
    is_hidden: true,
  })
  const chat = createChat(call, { agent_id: helper.id })
  // Starting from the empty draft keeps all other fields at their initial values; only the name
  // and description are filled in.
  const draft = { ...EMPTY_AGENT_DRAFT, name: 'Heron', description: 'Watches the weather for the outdoor teams.' }
  chats.update(store, { ...chat, is_builder: true, builder_draft: { ...toStoredAgentDraft(draft, null) } }, chat)
  addMessage(call, chat, { role: 'user', content: 'Somebody should warn the outdoor teams before it rains.' })
  addMessage(call, chat, { role: 'assistant', content: 'Which regions do they work in?' })
}
