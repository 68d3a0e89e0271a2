import { z } from 'zod'
import type { AgentRuntime } from '../../types/runtime.ts'
import type { Http } from '../http.ts'
import { anyRecord, flag, lenient, listOf, maybe, number, record, text, textOrNull, texts, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

export const AgentRuntimeSchema: z.ZodType<AgentRuntime> = record({
  id: z.string(),
  name: text,
  provider: text,
  runtime_mode: lenient(word<AgentRuntime['runtime_mode']>(), 'local'),
  status: lenient(word<AgentRuntime['status']>(), 'offline'),
  last_seen_at: textOrNull,
  metadata: anyRecord,
})
const AgentRuntimeListSchema = z.array(AgentRuntimeSchema)

export interface RuntimePatch extends Partial<
  Pick<AgentRuntime, 'custom_name' | 'visibility' | 'shared_with' | 'max_concurrent_tasks'>
> {
  /** Set the custom name for every runtime of the same machine. */
  apply_to_machine?: boolean
}

/** A custom agent program of the workspace: its command, and the protocol that it uses. */
export type RuntimeProfile = z.infer<typeof RuntimeProfileSchema>
const RuntimeProfileSchema = record({
  id: z.string(),
  workspace_id: text,
  display_name: text,
  description: maybe(z.string().nullable()),
  command_name: text,
  fixed_args: texts,
  protocol_family: text,
  daemon_id: textOrNull,
  enabled: lenient(z.boolean(), true),
  created_by: textOrNull,
  created_at: text,
  updated_at: text,
})
const RuntimeProfileListSchema = record({ profiles: listOf(RuntimeProfileSchema) })
/** The fields for creating a custom agent program. `runtime_type` can't be changed later. */
export interface RuntimeProfileInput {
  display_name: string
  runtime_type: string
  command_name: string
  fixed_args: string[]
  description?: string
  daemon_id?: string
}
/** The fields that can be changed later. A null `description` removes the description. */
export type RuntimeProfilePatch = Partial<
  Pick<RuntimeProfile, 'display_name' | 'description' | 'command_name' | 'fixed_args' | 'daemon_id'>
>

/** An update of the command-line tool on a runtime's machine. */
export type RuntimeUpdate = z.infer<typeof RuntimeUpdateSchema>
const RuntimeUpdateSchema = record({
  id: z.string(),
  status: text,
  target_version: text,
  output: text,
  error: text,
  cancellable: flag,
  active_tasks: number,
})
const updateRecord = orFail(RuntimeUpdateSchema, 'Invalid runtime update response')

/** A runtime's response to a request for its models. Poll it while the status is "pending" or "running". */
export const RuntimeModelListRequestSchema = record({
  id: z.string(),
  runtime_id: text,
  status: z.string(),
  error: maybe(z.string()),
  models: listOf(record({ id: z.string(), name: maybe(z.string()) })),
  unavailable_models: listOf(z.unknown()),
  supported: lenient(z.boolean(), true),
  cached: flag,
  cached_at: textOrNull,
})
/** The status "failed" ends polling. */
const MALFORMED_RUNTIME_MODEL_LIST_REQUEST = { id: '', status: 'failed', error: 'Malformed response from the server' }

export function runtimesEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listRuntimes: (params: { workspace_id?: string; owner?: 'me' } = {}, workspaceSlug?: string | null) =>
      read('GET /api/runtimes?', orElse(AgentRuntimeListSchema, []), {
        query: onlySet({ workspace_id: params.workspace_id, owner: params.owner }),
        workspaceSlug,
        label: 'listRuntimes',
      }),

    updateRuntime: (runtimeId: string, data: RuntimePatch) =>
      read('PATCH /api/runtimes/:id', orFail(AgentRuntimeSchema, 'Invalid runtime response'), {
        id: runtimeId,
        body: data,
      }),

    /** Fails with a 409 that lists the active agents if there are any. */
    deleteRuntime: (runtimeId: string) => send('DELETE /api/runtimes/:id', { id: runtimeId }),

    /**
     * Withdraws the workspace's access to a runtime. The first two lists contain the agents and runs of other members
     * that lose the runtime, as shown to the person who confirmed this.
     */
    revokeRuntimeWorkspaceAccess: (
      runtimeId: string,
      expectedNonownerAgentIds: string[],
      expectedTaskIds: string[],
      sharedWith: readonly string[],
    ) =>
      send('POST /api/runtimes/:id/revoke-workspace-access', {
        id: runtimeId,
        body: {
          expected_nonowner_agent_ids: expectedNonownerAgentIds,
          expected_task_ids: expectedTaskIds,
          shared_with: sharedWith,
        },
      }),

    /** Fails with a 409 that lists the active agents if they differ from the expected ones. */
    unbindAgentsAndDeleteRuntime: (runtimeId: string, expectedActiveAgentIds: string[]) =>
      send('POST /api/runtimes/:id/unbind-and-delete', {
        id: runtimeId,
        body: { expected_active_agent_ids: expectedActiveAgentIds },
      }),

    listRuntimeProfiles: async (workspaceId: string) => {
      const answer = orElse(RuntimeProfileListSchema, { profiles: [] })
      return (await read('GET /api/workspaces/:workspaceId/runtime-profiles', answer, { workspaceId })).profiles
    },

    createRuntimeProfile: (workspaceId: string, data: RuntimeProfileInput) =>
      create(
        'POST /api/workspaces/:workspaceId/runtime-profiles',
        orFail(RuntimeProfileSchema, 'Invalid runtime profile response'),
        { workspaceId, body: data },
      ),

    updateRuntimeProfile: (workspaceId: string, profileId: string, patch: RuntimeProfilePatch) =>
      read(
        'PATCH /api/workspaces/:workspaceId/runtime-profiles/:profileId',
        orFail(RuntimeProfileSchema, 'Invalid runtime profile response'),
        { workspaceId, profileId, body: patch },
      ),

    deleteRuntimeProfile: (workspaceId: string, profileId: string) =>
      send('DELETE /api/workspaces/:workspaceId/runtime-profiles/:profileId', { workspaceId, profileId }),

    initiateUpdate: (runtimeId: string, targetVersion: string) =>
      create('POST /api/runtimes/:id/updates', updateRecord, {
        id: runtimeId,
        body: { target_version: targetVersion },
      }),

    /** The update in progress, or null. */
    getActiveUpdate: (runtimeId: string) =>
      read('GET /api/runtimes/:id/updates/active', orElse(RuntimeUpdateSchema.nullish(), null), { id: runtimeId }),

    getUpdateResult: (runtimeId: string, updateId: string) =>
      read('GET /api/runtimes/:id/updates/:updateId', updateRecord, { id: runtimeId, updateId }),

    cancelUpdate: (runtimeId: string, updateId: string) =>
      read('POST /api/runtimes/:id/updates/:updateId/cancel', updateRecord, { id: runtimeId, updateId }),

    initiateListModels: (runtimeId: string, options: { force?: boolean } = {}, workspaceSlug?: string | null) =>
      read(
        'POST /api/runtimes/{id}/models',
        orElse(RuntimeModelListRequestSchema, { ...MALFORMED_RUNTIME_MODEL_LIST_REQUEST, runtime_id: runtimeId }),
        { id: runtimeId, query: onlySet({ force: options.force }), workspaceSlug },
      ),

    getListModelsResult: (runtimeId: string, requestId: string, workspaceSlug?: string | null) =>
      read(
        'GET /api/runtimes/{id}/models/{requestId}',
        orElse(RuntimeModelListRequestSchema, {
          ...MALFORMED_RUNTIME_MODEL_LIST_REQUEST,
          id: requestId,
          runtime_id: runtimeId,
        }),
        { id: runtimeId, requestId, workspaceSlug },
      ),
  }
}
