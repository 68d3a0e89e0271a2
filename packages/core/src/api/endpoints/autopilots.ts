import { z } from 'zod'
import { isRecord } from '../../lib/is-record.ts'
import { generateUUID } from '../../lib/generate-uuid.ts'
import type { ActorType } from '../../types/actor.ts'
import type { Http } from '../http.ts'
import { flag, lenient, listOf, maybe, number, numberOrNull, record, text, textOrNull, texts, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

/** A recurring or triggered job for an agent or a squad. */
export type Autopilot = z.infer<typeof AutopilotSchema>
export const AutopilotSchema = record({
  id: z.string(),
  workspace_id: text,
  title: text,
  description: textOrNull,
  /** "active", "paused" or "archived". */
  status: text,
  pause_reason: textOrNull,
  assignee_type: lenient(word<ActorType>(), 'agent'),
  assignee_id: text,
  /** "create_issue" or "run_only". */
  execution_mode: text,
  project_id: textOrNull,
  subscribers: listOf(record({ user_type: text, user_id: text })),
  created_by_type: lenient(word<ActorType>(), 'member'),
  created_by_id: text,
  created_at: text,
  last_run_at: textOrNull,
  last_run_status: textOrNull,
  next_run_at: textOrNull,
  trigger_kinds: texts,
  /** Absent counts as true. */
  can_write: maybe(z.boolean()),
  /** Absent counts as true. */
  can_manage_access: maybe(z.boolean()),
})
const AutopilotListSchema = record({ autopilots: z.array(AutopilotSchema), total: number })

/** One condition on a webhook's payload. */
export interface WebhookFilterCondition {
  /** The path of a payload field, separated by dots. */
  path: string
  /** "eq", "neq", "in", "contains", "exists", "gt", "gte", "lt" or "lte". */
  op: string
  value?: unknown
  /** The accepted values if `op` is "in". */
  values?: unknown[]
  ignore_case?: boolean
}

/** An event that can start an autopilot. All conditions must match. */
export interface WebhookEventFilter {
  event: string
  actions?: string[]
  conditions?: WebhookFilterCondition[]
}

/** The webhook URL is a credential: whoever has it can start the autopilot. */
export type AutopilotTrigger = z.infer<typeof AutopilotTriggerSchema>
export const AutopilotTriggerSchema = record({
  id: z.string(),
  /** "schedule", "webhook" or the older "api". */
  kind: text,
  label: textOrNull,
  enabled: flag,
  cron_expression: textOrNull,
  timezone: textOrNull,
  next_run_at: textOrNull,
  /** Not validated, because a filter that lost a field here would be saved without it. */
  event_filters: listOf(z.custom<WebhookEventFilter>(isRecord)),
  webhook_token: maybe(z.string()),
  webhook_path: maybe(z.string()),
  webhook_url: maybe(z.string()),
})

const AutopilotDetailSchema = record({
  autopilot: AutopilotSchema,
  triggers: listOf(AutopilotTriggerSchema),
  collaborators: listOf(record({ user_id: z.string() })),
})

export type AutopilotRun = z.infer<typeof AutopilotRunSchema>
export const AutopilotRunSchema = record({
  id: text,
  autopilot_id: text,
  /** "issue_created", "running", "completed", "failed" or "skipped". */
  status: z.string(),
  source: text,
  task_id: textOrNull,
  issue_id: textOrNull,
  triggered_at: textOrNull,
  completed_at: textOrNull,
  failure_reason: textOrNull,
  created_at: text,
  /** Why the run did not start. */
  reason_code: textOrNull,
  /** The webhook's payload. Only in the response for a single run. */
  trigger_payload: z.unknown().optional(),
})
const AutopilotRunListSchema = z.array(AutopilotRunSchema)
const run = orFail(AutopilotRunSchema, 'Invalid autopilot run response')

/** The condition that rejected a request, and the value found at its path. */
export type PayloadConditionFailure = z.infer<typeof PayloadConditionFailureSchema>
const PayloadConditionFailureSchema = record({
  condition: z.custom<WebhookFilterCondition>(isRecord),
  actual_values: texts,
  /** The payload has no such field. */
  missing: flag,
  /** The value was too long and has been cut off. */
  truncated: flag,
})

/** One request to a webhook. */
export type AutopilotDelivery = z.infer<typeof WebhookDeliveryResponseSchema>
export const WebhookDeliveryResponseSchema = record({
  id: z.string(),
  autopilot_id: text,
  status: text,
  provider: text,
  event: text,
  reason_code: textOrNull,
  error: textOrNull,
  /** "valid", "invalid" or "missing". */
  signature_status: text,
  received_at: text,
  created_at: text,
  last_attempt_at: text,
  available_at: text,
  attempt_count: number,
  dispatch_attempts: number,
  response_status: numberOrNull,
  dedupe_key: textOrNull,
  dedupe_source: textOrNull,
  content_type: textOrNull,
  replayed_from_delivery_id: textOrNull,
  payload_condition_failure: maybe(PayloadConditionFailureSchema),
  /** The next three fields are only in the response for a single delivery. */
  raw_body: maybe(z.string()),
  selected_headers: maybe(z.record(z.string(), z.unknown())),
  response_body: maybe(z.string()),
})
export const ListWebhookDeliveriesResponseSchema = record({
  deliveries: z.array(WebhookDeliveryResponseSchema),
  total: number,
})

/** The server's interpretation of a schedule. */
export type CronPreview = z.infer<typeof CronPreviewResponseSchema>
export const CronPreviewResponseSchema = record({
  valid: z.boolean(),
  error: textOrNull,
  next_runs: texts,
})
const UNREADABLE_CRON_PREVIEW_RESPONSE = { valid: false, error: 'unreadable' }

export type AutopilotInput = Partial<
  Pick<
    Autopilot,
    | 'title'
    | 'description'
    | 'project_id'
    | 'assignee_type'
    | 'assignee_id'
    | 'execution_mode'
    | 'subscribers'
    | 'status'
  >
>

export type AutopilotTriggerInput = Partial<
  Pick<AutopilotTrigger, 'cron_expression' | 'timezone' | 'label' | 'enabled' | 'event_filters'>
>

export function autopilotsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listAutopilots: () => read('GET /api/autopilots', orElse(AutopilotListSchema, { autopilots: [] })),

    getAutopilot: (id: string) =>
      read('GET /api/autopilots/:id', orFail(AutopilotDetailSchema, 'Invalid autopilot response'), { id }),

    createAutopilot: (data: AutopilotInput) =>
      create('POST /api/autopilots', orFail(AutopilotSchema, 'Invalid autopilot response'), { body: data }),

    updateAutopilot: (id: string, data: AutopilotInput) => send('PATCH /api/autopilots/:id', { id, body: data }),

    deleteAutopilot: (id: string) => send('DELETE /api/autopilots/:id', { id }),

    /** Starts a run now. */
    triggerAutopilot: (id: string) => create('POST /api/autopilots/:id/trigger', run, { id }),

    listAutopilotRuns: (id: string) => read('GET /api/autopilots/:id/runs', orElse(AutopilotRunListSchema, []), { id }),

    getAutopilotRun: (id: string, runId: string) => read('GET /api/autopilots/:id/runs/:runId', run, { id, runId }),

    cronPreview: ({ expr, tz }: { expr: string; tz: string }) =>
      read('GET /api/autopilots/cron-preview', orElse(CronPreviewResponseSchema, UNREADABLE_CRON_PREVIEW_RESPONSE), {
        query: { expr, tz },
      }),

    createAutopilotTrigger: (id: string, data: AutopilotTriggerInput & { kind: 'schedule' | 'webhook' }) =>
      create(
        'POST /api/autopilots/:id/triggers',
        orFail(AutopilotTriggerSchema, 'Invalid autopilot trigger response'),
        {
          id,
          body: data,
        },
      ),

    updateAutopilotTrigger: (id: string, triggerId: string, data: AutopilotTriggerInput) =>
      send('PATCH /api/autopilots/:id/triggers/:triggerId', { id, triggerId, body: data }),

    deleteAutopilotTrigger: (id: string, triggerId: string) =>
      send('DELETE /api/autopilots/:id/triggers/:triggerId', { id, triggerId }),

    rotateAutopilotTriggerWebhookToken: (id: string, triggerId: string) =>
      send('POST /api/autopilots/:id/triggers/:triggerId/rotate', { id, triggerId }),

    grantAutopilotAccess: (id: string, userId: string) =>
      send('PUT /api/autopilots/:id/collaborators/:userId', { id, userId }),

    revokeAutopilotAccess: (id: string, userId: string) =>
      send('DELETE /api/autopilots/:id/collaborators/:userId', { id, userId }),

    listAutopilotDeliveries: (id: string, params: { limit?: number; offset?: number } = {}) =>
      read('GET /api/autopilots/:id/deliveries?', orElse(ListWebhookDeliveriesResponseSchema, { deliveries: [] }), {
        id,
        query: onlySet({ limit: params.limit, offset: params.offset }),
      }),

    getAutopilotDelivery: (id: string, deliveryId: string) =>
      read(
        'GET /api/autopilots/:id/deliveries/:deliveryId',
        orElse(WebhookDeliveryResponseSchema, { id: deliveryId, autopilot_id: id }),
        { id, deliveryId },
      ),

    /** A new key for each click, so that a request that reaches the server twice starts one run. */
    replayAutopilotDelivery: (id: string, deliveryId: string) =>
      read(
        'POST /api/autopilots/:id/deliveries/:deliveryId/replay',
        orElse(WebhookDeliveryResponseSchema, { id: '', autopilot_id: id }),
        { id, deliveryId, headers: { 'Idempotency-Key': generateUUID() } },
      ),
  }
}
