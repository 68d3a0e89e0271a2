import { z } from 'zod'
import type { AgentTask, AgentTaskStatus, TaskAttribution, TaskMessage, WorkingAgent } from '../../types/task.ts'
import type { Http } from '../http.ts'
import { readJson } from '../transport.ts'
import { AttachmentResponseSchema } from './attachments.ts'
import { lenient, listOf, maybe, record, text, texts, word } from './fields.ts'
import { asItIs, callsOf, nothing, onlySet, orElse, orFail } from './shapes.ts'
import { usageFields } from './usage.ts'

const TaskCancellationActorSchema: z.ZodType<NonNullable<AgentTask['cancelled_by']>> = record({})
const TaskAttributionSchema: z.ZodType<TaskAttribution> = record({})
const TaskUsageSchema = record(usageFields)
/** An empty list and a missing one have different meanings here, so a missing one stays undefined. */
const OptionalStringArraySchema = maybe(z.array(z.string()))
const orNull = z.string().nullable().default(null)

/** Stricter than other records: with a default agent or status, the run would be shown as a different one. */
export const AgentTaskSchema: z.ZodType<AgentTask> = record({
  id: z.string(),
  agent_id: z.string().default(''),
  runtime_id: z.string().default(''),
  issue_id: z.string().default(''),
  issue_identifier: maybe(z.string()),
  issue_title: maybe(z.string()),
  chat_session_id: z.string().optional(),
  autopilot_run_id: z.string().optional(),
  wakeup_id: maybe(z.string()),
  doc_id: maybe(z.string()),
  doc_thread_id: maybe(z.string()),
  squad_id: maybe(z.string()),
  is_leader_task: maybe(z.boolean()),
  parent_task_id: z.string().optional(),
  attempt: z.number().optional(),
  kind: z.string().optional(),
  status: word<AgentTaskStatus>().default('cancelled'),
  priority: z.number().default(0),
  result: z.unknown().default(null),
  error: orNull,
  failure_reason: z.string().optional(),
  cancelled_by: maybe(TaskCancellationActorSchema),
  cancelled_by_comment_change: maybe(z.boolean()),
  trigger_summary: z.string().optional(),
  trigger_comment_id: z.string().optional(),
  coalesced_comment_ids: OptionalStringArraySchema,
  delivered_comment_ids: OptionalStringArraySchema,
  supplement_comment_ids: OptionalStringArraySchema,
  supplement_capability: maybe(z.string()),
  can_supplement: maybe(z.boolean()),
  can_cancel: maybe(z.boolean()),
  work_dir: maybe(z.string()),
  relative_work_dir: maybe(z.string()),
  durable_work_dir: maybe(z.string()),
  relative_durable_work_dir: maybe(z.string()),
  branch_name: maybe(z.string()),
  attribution: TaskAttributionSchema.optional(),
  usage: maybe(z.array(TaskUsageSchema)),
  created_at: z.string().default(''),
  dispatched_at: orNull,
  started_at: orNull,
  completed_at: orNull,
  transcript_purged_at: maybe(z.string().nullable()),
  transcript_purged_by: maybe(z.string()),
})
export const AgentTaskListSchema = z.array(AgentTaskSchema)
const AgentTaskPageSchema = z.object({ tasks: AgentTaskListSchema, nextCursor: z.string().nullable() })

const TaskMessageSchema: z.ZodType<TaskMessage> = record({
  task_id: text,
  seq: z.number(),
  type: word<TaskMessage['type']>(),
})
const TaskMessageListSchema = z.array(TaskMessageSchema)

/** The context that an agent received at the start of a run, and whether it was loaded. */
export type ContextReceipt = z.infer<typeof ContextReceiptSchema>
const ContextReceiptSchema = record({
  runtime: text,
  runtime_version: maybe(z.string()),
  model: maybe(z.string()),
  resumed_session: maybe(z.boolean()),
  fresh_retry: maybe(z.boolean()),
  mcp_servers: texts,
  sources: listOf(
    record({
      kind: text,
      name: maybe(z.string()),
      bytes: lenient(z.number(), 0),
      delivery: text,
      load: text,
      verified_version: maybe(z.string()),
      sha256: maybe(z.string()),
      /** The source that contained this one. */
      parent: maybe(z.string()),
      /** Where the file was written. */
      path: maybe(z.string()),
    }),
  ),
})
const ContextReceiptAnswerSchema = record({ receipt: maybe(ContextReceiptSchema) })

/** The message that was removed from its chat when its run was cancelled. */
const CancelledChatMessageSchema = record({
  chat_session_id: z.string(),
  message_id: z.string(),
  content: maybe(z.string()),
  attachments: listOf(AttachmentResponseSchema),
  restore_to_input: lenient(z.boolean(), false),
})
export const CancelTaskResponseSchema = record({ cancelled_chat_message: maybe(CancelledChatMessageSchema) })

/** Tells the server that this client restores the text of a cancelled chat message to the composer. */
export const CHAT_DRAFT_RESTORE_CAPABILITY = 'chat-draft-restore'

export interface CancelTaskOptions {
  /** Cancels the run only if it is still queued: "edit" returns its message, "remove" deletes it. */
  queuedAction?: 'edit' | 'remove'
  sessionId?: string
}

export function tasksEndpoints(http: Http) {
  const { create, open, read } = callsOf(http)
  return {
    /** Fetches a page of an agent's runs, newest first. The cursor for the next page is in a response header. */
    listAgentTasksPage: async (
      agentId: string,
      { limit = 200, before, signal }: { limit?: number; before?: string | null; signal?: AbortSignal } = {},
    ) => {
      const response = await open('GET /api/agents/:id/tasks', {
        id: agentId,
        query: { limit, ...onlySet({ before }) },
        signal,
      })
      const page = { tasks: await readJson(response), nextCursor: response.headers.get('X-Agent-Tasks-Next-Cursor') }
      return orElse(AgentTaskPageSchema, { tasks: [], nextCursor: null })(page, 'GET /api/agents/:id/tasks')
    },

    /** The workspace's active and recently finished runs. */
    listAgentTaskSnapshot: () => read('GET /api/agent-task-snapshot', orElse(AgentTaskListSchema, [])),

    /** Agents that are working: in the workspace, on the user's own issues, or on the children of one issue. */
    getWorkspaceWorkingAgents: (type?: string, mineRelation?: string | null, parentIssueId?: string | null) =>
      read('GET /api/working-agents', asItIs<WorkingAgent[]>(), {
        query: onlySet({
          type,
          ...(mineRelation ? { scope: 'mine', relation: mineRelation } : { parent: parentIssueId }),
        }),
      }),

    listTasksByIssue: (issueId: string, includeDescendants = false, options: { view?: string } = {}) =>
      read('GET /api/issues/:id/task-runs', orElse(AgentTaskListSchema, []), {
        id: issueId,
        query: onlySet({ scope: includeDescendants && 'subtree', view: options.view }),
      }),

    listTaskMessages: (taskId: string) =>
      read('GET /api/tasks/:id/messages', orElse(TaskMessageListSchema, []), { id: taskId }),

    getTaskContextReceipt: (taskId: string) =>
      read('GET /api/tasks/:id/context-receipt', orElse(ContextReceiptAnswerSchema, {}), { id: taskId }),

    cancelTask: (issueId: string, taskId: string) =>
      read('POST /api/issues/:id/tasks/:taskId/cancel', orFail(AgentTaskSchema, 'Invalid task cancellation response'), {
        id: issueId,
        taskId,
      }),

    cancelTaskById: async (taskId: string, { queuedAction, sessionId }: CancelTaskOptions = {}) => {
      if (queuedAction && !sessionId) throw new Error('sessionId is required for queued-only cancellation')
      return read('POST /api/tasks/{taskId}/cancel', orElse(CancelTaskResponseSchema, {}), {
        taskId,
        query: queuedAction && {
          expected_status: 'queued',
          chat_session_id: sessionId,
          queue_action: queuedAction,
        },
        headers: { 'X-Client-Capabilities': CHAT_DRAFT_RESTORE_CAPABILITY },
      })
    },

    /** Returns the number of cancelled runs. */
    cancelAgentTasks: async (agentId: string) => {
      const answer = orElse(record({ cancelled: lenient(z.number(), 0) }), {})
      return (await read('POST /api/agents/:id/tasks/cancel', answer, { id: agentId })).cancelled
    },

    rerunIssue: (issueId: string, taskId: string) =>
      create('POST /api/issues/:id/tasks/:taskId/rerun', nothing, { id: issueId, taskId }),

    retrySourceContextQuickCreate: (taskId: string) =>
      create(
        'POST /api/tasks/:id/retry-source-context',
        orFail(AgentTaskSchema, 'Invalid source-context retry response'),
        { id: taskId },
      ),
  }
}
