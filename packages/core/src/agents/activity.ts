import { clamp } from '../lib/clamp.ts'
import { groupRows } from '../lib/group-rows.ts'
import type { Agent, AgentActivityBucket } from '../types/agent.ts'

const DAYS = 30
const DAY_MS = 86_400_000

export interface ActivityDay {
  total: number
  failed: number
  completed: number
  cancelled: number
}

export interface AgentActivity {
  /** The last 30 days, oldest first. */
  buckets: ActivityDay[]
  /** The agent's age in whole days, at most 30. */
  daysSinceCreated: number
  /** The average duration of a run. 0 if the server sends no durations. */
  avgDurationMs: number
}

// Days are UTC days, as on the server. With local days, the 23-hour day of a clock change would shift yesterday's runs
// to today.
const dayOf = (time: number) => Math.floor(time / DAY_MS)

/** The activity of one agent, computed from its own buckets. */
export function deriveAgentActivity(
  buckets: readonly AgentActivityBucket[],
  agentCreatedAt: string | undefined,
  now: number,
): AgentActivity {
  const days = Array.from({ length: DAYS }, (): ActivityDay => ({ total: 0, failed: 0, completed: 0, cancelled: 0 }))
  let [duration, durationCount] = [0, 0]
  for (const bucket of buckets) {
    duration += bucket.duration_ms ?? 0
    durationCount += bucket.duration_count ?? 0
    const day = days[DAYS - 1 - (dayOf(now) - dayOf(Date.parse(bucket.bucket_at)))]
    if (!day) continue // older than the shown days, or an invalid date
    day.total += bucket.task_count
    day.failed += bucket.failed_count
    day.completed += bucket.completed_count
    day.cancelled += bucket.cancelled_count
  }
  const age = Math.floor((now - Date.parse(agentCreatedAt ?? '')) / DAY_MS)
  return {
    buckets: days,
    daysSinceCreated: Number.isNaN(age) ? DAYS : clamp(age, 0, DAYS),
    avgDurationMs: durationCount ? Math.round(duration / durationCount) : 0,
  }
}

export type ActivityMap = ReadonlyMap<string, AgentActivity>

export function buildActivityMap(
  agents: readonly Pick<Agent, 'id' | 'created_at'>[],
  buckets: readonly AgentActivityBucket[],
  now: number,
): ActivityMap {
  const bucketsOf = groupRows(buckets, ({ agent_id }) => agent_id)
  return new Map(
    agents.map(({ id, created_at }) => [id, deriveAgentActivity(bucketsOf.get(id) ?? [], created_at, now)]),
  )
}

export interface ActivitySummary {
  buckets: ActivityDay[]
  totalRuns: number
  totalFailed: number
  totalCompleted: number
  totalCancelled: number
  /** The share of completed runs in percent. Null if no run has completed or failed. */
  successRate: number | null
  /** The number of days that the summary covers. */
  windowDays: number
}

/** The numbers shown beside the activity bars, for the same days as the bars. */
export function summarizeActivityWindow(activity: AgentActivity | undefined, windowDays: number): ActivitySummary {
  const days = activity?.buckets ?? []
  const buckets = days.slice(days.length - clamp(windowDays, 0, days.length))
  const sum = (part: keyof ActivityDay) => buckets.reduce((total, day) => total + day[part], 0)
  const [totalFailed, totalCompleted] = [sum('failed'), sum('completed')]
  const judged = totalCompleted + totalFailed
  return {
    buckets,
    totalRuns: sum('total'),
    totalFailed,
    totalCompleted,
    totalCancelled: sum('cancelled'),
    successRate: judged ? Math.round((totalCompleted / judged) * 100) : null,
    windowDays,
  }
}
