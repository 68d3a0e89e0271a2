import { z } from 'zod'
import type { TaskUsage } from '../../types/task.ts'
import type { Http } from '../http.ts'
import { queryString } from '../path.ts'
import { flag, lenient, listOf, maybe, number, record, text } from './fields.ts'
import { callsOf, onlySet, orElse } from './shapes.ts'

const count = maybe(z.number())
/** A missing count isn't the same as 0: older servers don't say which tokens they have priced. */
export const usageFields = {
  provider: text,
  model: text,
  input_tokens: number,
  output_tokens: number,
  cache_read_tokens: number,
  cache_write_tokens: number,
  cost_usd_ticks: count,
  uncosted_input_tokens: count,
  uncosted_output_tokens: count,
  uncosted_cache_read_tokens: count,
  uncosted_cache_write_tokens: count,
  credits_micros: count,
} satisfies Record<keyof TaskUsage, z.ZodType>

/** What one model used on a runtime in one day. */
export type RuntimeUsage = z.infer<typeof RuntimeUsageSchema>
export const RuntimeUsageSchema = record({ date: z.string(), ...usageFields })
const RuntimeUsageListSchema = z.array(RuntimeUsageSchema)

const RuntimeUsageByAgentSchema = record({ agent_id: z.string(), task_count: number, ...usageFields })
const RuntimeUsageByAgentListSchema = z.array(RuntimeUsageByAgentSchema)

const RuntimeUsageByHourSchema = record({ hour: z.number(), ...usageFields })
const RuntimeUsageByHourListSchema = z.array(RuntimeUsageByHourSchema)

/**
 * Rows of the usage dashboard: usage by model, run results and failure reasons. Each row belongs to a day, an agent or
 * both.
 */
const place = { date: maybe(z.string()), agent_id: maybe(z.string()), squad_id: text }
export const DashboardUsageSchema = record({ ...place, task_count: number, ...usageFields })
export const DashboardRunTimeSchema = record({
  ...place,
  total_seconds: number,
  task_count: number,
  metered_task_count: count,
  failed_count: number,
  cancelled_count: number,
})
export const DashboardFailureSchema = record({
  date: z.string(),
  agent_id: text,
  squad_id: text,
  failure_reason: text,
  task_count: number,
})

/** A provider's limit on an account's usage within a rolling time window. */
export type RateLimitWindow = z.infer<typeof RateLimitWindowSchema>
const RateLimitWindowSchema = record({
  /** "session", "weekly", "weekly_opus", "weekly_sonnet" or an unknown kind. */
  kind: text,
  window_minutes: number,
  /** The value at the time of observation. It can exceed 100. */
  used_percent: number,
  /** "rejected" while the provider refuses requests, or "warning". */
  status: text,
  resets_at: maybe(z.string()),
})

/** What a runtime last reported about its account with the provider. */
export type RuntimeRateLimits = z.infer<typeof RuntimeRateLimitsSchema>
const RuntimeRateLimitsSchema = record({
  windows: listOf(RateLimitWindowSchema),
  plan_type: text,
  observed_at: text,
  credits: maybe(record({ unlimited: flag, has_credits: flag, balance: text })),
})
const RateLimitsAnswerSchema = record({ rate_limits: lenient(RuntimeRateLimitsSchema.nullable(), null) })

export interface UsageParams {
  days?: number
  /** The time zone that defines the days. */
  tz?: string
}

export interface DashboardParams extends UsageParams {
  project_id?: string
  squad_id?: string
}

export function usageEndpoints(http: Http) {
  const { read } = callsOf(http)
  const period = ({ days, tz }: UsageParams) => onlySet({ days, tz })
  return {
    getRuntimeUsage: (runtimeId: string, params: UsageParams = {}) =>
      read('GET /api/runtimes/:id/usage?', orElse(RuntimeUsageListSchema, []), {
        id: runtimeId,
        query: period(params),
      }),

    getRuntimeUsageByAgent: (runtimeId: string, params: UsageParams = {}) =>
      read('GET /api/runtimes/:id/usage/by-agent?', orElse(RuntimeUsageByAgentListSchema, []), {
        id: runtimeId,
        query: period(params),
      }),

    getRuntimeUsageByHour: (runtimeId: string, params: UsageParams = {}) =>
      read('GET /api/runtimes/:id/usage/by-hour?', orElse(RuntimeUsageByHourListSchema, []), {
        id: runtimeId,
        query: period(params),
      }),

    getRuntimeRateLimits: (runtimeId: string) =>
      read('GET /api/runtimes/:id/rate-limits', orElse(RateLimitsAnswerSchema, { rate_limits: null }), {
        id: runtimeId,
      }),

    /** One section of the usage dashboard. The caller passes its path and row schema. */
    fetchDashboardRows: async <Row extends z.ZodType>(
      path: string,
      { days, project_id, squad_id, tz }: DashboardParams,
      rows: z.ZodArray<Row>,
      endpoint: string,
    ) => {
      const query = queryString(onlySet({ days, project_id, squad_id, tz })) || '?'
      return orElse(rows, [])(await http.fetch(path + query), endpoint)
    },
  }
}
