import { z } from 'zod'
import { configStore } from '../../config/config-store.ts'
import type { Agent, AgentActivityBucket, AgentRunCount } from '../../types/agent.ts'
import type { Http } from '../http.ts'
import { number, record, text } from './fields.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

const AgentSchema: z.ZodType<Agent> = record({ id: z.string(), workspace_id: text, name: text })
const agentRecord = orFail(AgentSchema, 'Invalid agent response')

const AgentActivityBucketSchema: z.ZodType<AgentActivityBucket> = record({
  agent_id: z.string(),
  bucket_at: text,
  task_count: number,
  failed_count: number,
  completed_count: number,
  cancelled_count: number,
})
const AgentRunCountSchema: z.ZodType<AgentRunCount> = record({ agent_id: z.string(), run_count: number })

const agentEnvironment = orFail(
  record({
    // Servers omit it for an agent without variables.
    custom_env: z
      .record(z.string(), z.string())
      .nullish()
      .transform((held) => held ?? {}),
  }),
  'Invalid agent environment response',
)

/**
 * Throws if a request contains conversation starters and the server doesn't support them. It would silently drop them.
 */
export function assertAgentConversationStartersWriteSupported(body: object): void {
  if (!Object.hasOwn(body, 'conversation_starters')) return
  if (configStore.getState().agentConversationStartersSupported) return
  throw new Error(
    'This server version does not support agent conversation starters. Update the server before saving them.',
  )
}

export function agentsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listAgents: (params: { workspace_id?: string; include_archived?: boolean }, workspaceSlug?: string) =>
      read('GET /api/agents', orElse(z.array(AgentSchema), []), { query: params, workspaceSlug }),

    getAgent: (agentId: string) => read('GET /api/agents/:id', agentRecord, { id: agentId }),

    createAgent: async (
      agent: Partial<Agent> & Pick<Agent, 'name'> & Record<string, unknown>,
      workspaceSlug?: string,
    ) => {
      assertAgentConversationStartersWriteSupported(agent)
      return await create('POST /api/agents', agentRecord, { body: agent, workspaceSlug })
    },

    updateAgent: async (agentId: string, changes: Partial<Agent>, workspaceSlug?: string) => {
      assertAgentConversationStartersWriteSupported(changes)
      return await read('PATCH /api/agents/:id', agentRecord, { id: agentId, body: changes, workspaceSlug })
    },

    archiveAgent: (agentId: string) => send('POST /api/agents/:id/archive', { id: agentId }),

    restoreAgent: (agentId: string) => send('POST /api/agents/:id/restore', { id: agentId }),

    /** Fails on an invalid response: with an empty map as fallback, the next save would delete every variable. */
    getAgentEnv: (agentId: string) => read('GET /api/agents/:id/env', agentEnvironment, { id: agentId }),

    /** Replaces all environment variables of the agent. */
    updateAgentEnv: (agentId: string, body: { custom_env: Record<string, string> }) =>
      read('PUT /api/agents/:id/env', agentEnvironment, { id: agentId, body }),

    /** The workspace's runs of the last 30 days, by agent and day. */
    listAgentActivity: () => read('GET /api/agent-activity', orElse(z.array(AgentActivityBucketSchema), [])),

    /** Run counts of the same 30 days, by agent. An agent without runs has no entry. */
    listAgentRunCounts: () => read('GET /api/agent-run-counts', orElse(z.array(AgentRunCountSchema), [])),
  }
}
