/*
 * Lists, creates and updates the sessions in which an agent is drafted. The session_id from
 * createAgentBuilderSession is what the draft and runtime calls need, so creation fails without
 * one, while the list and the runtime switch have fallbacks for an unusable body.
 */
import { z } from 'zod'
import type { Http } from '../http.ts'
import { anyRecord, maybe, record, text } from './fields.ts'
import { callsOf, orElse, orFail, orIfMissing } from './shapes.ts'

/** An unfinished conversation with the assistant that creates agents. */
export type AgentBuilderSession = z.infer<typeof AgentBuilderSessionSchema>

const AgentBuilderSessionSchema = record({
  session_id: z.string(),
  runtime_id: text,
  draft: maybe(anyRecord),
  updated_at: maybe(z.string()),
  last_message_at: maybe(z.string()),
})
const AgentBuilderSessionListSchema = record({ sessions: z.array(AgentBuilderSessionSchema) })
const AgentBuilderRuntimeSwitchSchema = record({ runtime_id: z.string() })

export function agentBuilderEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    // Two fallbacks cover different failures: orElse an unusable body, orIfMissing a failed
    // request. Both use the same wrapped shape, so `.sessions` works in either case.
    listAgentBuilderSessions: async () => {
      const none = { sessions: [] }
      const asked = read('GET /api/agent-builder/sessions', orElse(AgentBuilderSessionListSchema, none))
      return (await orIfMissing(asked, none)).sessions
    },

    createAgentBuilderSession: (data: { runtime_id: string; model?: string }) =>
      read(
        'POST /api/agent-builder/sessions',
        orFail(record({ session_id: z.string().min(1) }), 'Invalid agent builder session response'),
        { body: data },
      ),

    // The draft is sent as the whole body, not wrapped in a `draft` field as it is in the session
    // record.
    saveAgentBuilderDraft: (sessionId: string, draft: unknown) =>
      send('PUT /api/agent-builder/sessions/{id}/draft', { id: sessionId, body: draft }),

    /** When this resolves, the server has switched the runtime, even if the response body is unusable. */
    switchAgentBuilderRuntime: (sessionId: string, data: { runtime_id: string }) =>
      read('PATCH /api/agent-builder/sessions/{id}/runtime', orElse(AgentBuilderRuntimeSwitchSchema, data), {
        id: sessionId,
        body: data,
      }),
  }
}
