import { capitalized } from '@quorvel/core/lib/capitalized.ts'
import { parseTime } from '@quorvel/core/lib/time-of.ts'
import type { AgentTask, AgentTaskStatus } from '@quorvel/core/types/task.ts'
import {
  estimateCost,
  estimateCostBreakdown,
  summarizeTaskUsage,
  type CostBreakdown,
  type TaskUsageSummary,
  type TokenBuckets,
} from '@quorvel/core/usage/usage-cost.ts'
import { taskDurationMs } from '../run-labels.ts'
import { ACTIVE_STATUSES, TERMINAL_STATUSES } from '../run-statuses.ts'

/** One run of an issue with its time span and cost. */
export interface TimelineRun {
  task: AgentTask
  startMs: number
  /** For an active run, the time at which the timeline was built. */
  endMs: number
  active: boolean
  /**
   * The duration of the run in milliseconds. Undefined while it is active, and if it was cancelled before it started.
   */
  durationMs: number | undefined
  /** Undefined if no usage was reported. The run may still have cost something. */
  usage: TaskUsageSummary | undefined
  breakdown: CostBreakdown | undefined
  /** Cumulative cost of the issue when this run ended. */
  costSoFar: number
}

export interface CostShare {
  /** The id of an agent or the name of a model. */
  key: string
  cost: number
}

export interface CumulativeStep {
  t: number
  cost: number
}

interface TokenSums extends TokenBuckets {
  total: number
}

/** An agent's runs, ordered by start. */
interface RunLane {
  agentId: string
  runs: TimelineRun[]
}

/** All runs of an issue with totals. Costs and tokens don't include runs without reported usage. */
export interface IssueRunTimeline {
  /** The runs, ordered by start. */
  runs: TimelineRun[]
  totalCost: number
  /** The credits by provider, because credits of different providers can't be added. */
  totalCredits: ReadonlyMap<string, number>
  /** Number of runs with reported usage. */
  pricedCount: number
  tokens: TokenSums
  agentMs: number
  elapsedMs: number
  failedCount: number
  cancelledCount: number
  activeCount: number
  extent: [start: number, end: number]
  /** The time span of the chart: `extent` plus a margin. Its width is never 0. */
  domain: [start: number, end: number]
  /** Cumulative cost after each run with usage, ordered by end. */
  cumulative: CumulativeStep[]
  /** The most expensive run, if it is a large part of the total. */
  peak: TimelineRun | undefined
  lanes: RunLane[]
  costByAgent: CostShare[]
  costByModel: CostShare[]
}

const addBuckets = (one: TokenBuckets, other: TokenBuckets): TokenBuckets => ({
  input: one.input + other.input,
  output: one.output + other.output,
  cacheRead: one.cacheRead + other.cacheRead,
  cacheWrite: one.cacheWrite + other.cacheWrite,
})
const nothing: TokenBuckets = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 }

/** Cost of a run by token type. Undefined without usage. */
export const sumBreakdown = ({ usage }: AgentTask): CostBreakdown | undefined =>
  usage?.length ? usage.map(estimateCostBreakdown).reduce(addBuckets, nothing) : undefined

/** Undefined for tasks that aren't runs yet, such as deferred ones. */
export function toTimelineRun(task: AgentTask, nowMs: number): TimelineRun | undefined {
  const active = ACTIVE_STATUSES.has(task.status)
  if (!active && !TERMINAL_STATUSES.has(task.status)) return undefined
  const startMs = parseTime(task.started_at) ?? parseTime(task.dispatched_at) ?? parseTime(task.created_at)
  if (startMs === undefined) return undefined
  const endMs = Math.max(startMs, active ? nowMs : (parseTime(task.completed_at) ?? startMs))
  return {
    task,
    startMs,
    endMs,
    active,
    durationMs: active ? undefined : taskDurationMs(task),
    usage: summarizeTaskUsage(task.usage),
    breakdown: sumBreakdown(task),
    costSoFar: 0,
  }
}

const add = (sums: Map<string, number>, key: string, amount: number) => sums.set(key, (sums.get(key) ?? 0) + amount)
const addAll = (sums: Map<string, number>, amounts: ReadonlyMap<string, number>) => {
  for (const [key, amount] of amounts) add(sums, key, amount)
}
const sortedShares = (costs: ReadonlyMap<string, number>): CostShare[] =>
  [...costs].map(([key, cost]) => ({ key, cost })).toSorted((a, b) => b.cost - a.cost)

/** Minimum share of the total cost for a label in the chart. */
const PEAK_MIN_SHARE = 0.2

function findPeak(runs: readonly TimelineRun[], totalCost: number): TimelineRun | undefined {
  let peak: TimelineRun | undefined
  for (const run of runs) if (run.usage && run.usage.cost > (peak?.usage?.cost ?? 0)) peak = run
  return peak?.usage && peak.usage.cost / totalCost >= PEAK_MIN_SHARE ? peak : undefined
}

const LEAST_MARGIN_MS = 1000
const paddedDomain = ([start, end]: [number, number]): [number, number] => {
  const margin = Math.max(LEAST_MARGIN_MS, (end - start) * 0.02)
  return [start - margin, end + margin]
}

/** `nowMs` is used as the end of active runs. The costs also depend on the prices in `useCustomPricingStore`. */
export function buildRunTimeline(tasks: readonly AgentTask[], nowMs: number): IssueRunTimeline {
  const runs = tasks
    .flatMap((task) => toTimelineRun(task, nowMs) ?? [])
    .toSorted((a, b) => a.startMs - b.startMs || a.endMs - b.endMs)
  let [totalCost, pricedCount, agentMs] = [0, 0, 0]
  let tokens = nothing
  const [credits, byAgent, byModel] = [new Map<string, number>(), new Map<string, number>(), new Map<string, number>()]
  const lanes = new Map<string, TimelineRun[]>()
  for (const run of runs) {
    const { task, usage, durationMs = 0 } = run
    agentMs += durationMs
    const lane = lanes.get(task.agent_id)
    if (lane) lane.push(run)
    else lanes.set(task.agent_id, [run])
    if (!usage) continue
    totalCost += usage.cost
    pricedCount += 1
    tokens = addBuckets(tokens, usage)
    addAll(credits, usage.credits)
    add(byAgent, task.agent_id, usage.cost)
    for (const slice of task.usage ?? []) if (slice.model) add(byModel, slice.model, estimateCost(slice))
  }

  const cumulative: CumulativeStep[] = []
  let cost = 0
  for (const run of runs.toSorted((a, b) => a.endMs - b.endMs)) {
    if (run.usage) {
      cost += run.usage.cost
      cumulative.push({ t: run.endMs, cost })
    }
    run.costSoFar = cost
  }

  const extent: [number, number] = [
    runs[0]?.startMs ?? nowMs,
    runs.reduce((latest, { endMs }) => Math.max(latest, endMs), -Infinity),
  ]
  if (runs.length === 0) extent[1] = nowMs
  const count = (status: AgentTaskStatus) => runs.filter(({ task }) => task.status === status).length
  return {
    runs,
    totalCost,
    totalCredits: credits,
    pricedCount,
    tokens: { ...tokens, total: tokens.input + tokens.output + tokens.cacheRead + tokens.cacheWrite },
    agentMs,
    elapsedMs: Math.max(0, extent[1] - extent[0]),
    failedCount: count('failed'),
    cancelledCount: count('cancelled'),
    activeCount: runs.filter(({ active }) => active).length,
    extent,
    domain: paddedDomain(extent),
    cumulative,
    peak: findPeak(runs, totalCost),
    lanes: [...lanes].map(([agentId, own]) => ({ agentId, runs: own })),
    costByAgent: sortedShares(byAgent),
    costByModel: sortedShares(byModel),
  }
}

export interface IdleSpan {
  fromMs: number | undefined
  toMs: number | undefined
}

/** The gap between runs around a point in time, of one agent or all. */
export function idleSpanAround(runs: readonly TimelineRun[], t: number, agentId?: string): IdleSpan {
  const own = agentId === undefined ? runs : runs.filter(({ task }) => task.agent_id === agentId)
  const ends = own.flatMap(({ endMs }) => (endMs <= t ? endMs : []))
  const starts = own.flatMap(({ startMs }) => (startMs >= t ? startMs : []))
  return {
    fromMs: ends.length > 0 ? Math.max(...ends) : undefined,
    toMs: starts.length > 0 ? Math.min(...starts) : undefined,
  }
}

export interface RunDayGroup {
  /** The start of the day: midnight in local time. */
  dayMs: number
  /** The runs of the day, newest first. */
  runs: TimelineRun[]
  cost: number
  credits: ReadonlyMap<string, number>
  tokens: number
  agentMs: number
}

export const startOfDay = (ms: number): number => new Date(ms).setHours(0, 0, 0, 0)

/** Groups runs by day, newest day first. */
export function groupRunsByDay(runs: readonly TimelineRun[]): RunDayGroup[] {
  const days = new Map<number, TimelineRun[]>()
  for (const run of runs.toSorted((a, b) => b.startMs - a.startMs)) {
    const day = startOfDay(run.startMs)
    days.set(day, [...(days.get(day) ?? []), run])
  }
  return [...days].map(([dayMs, own]) => {
    const credits = new Map<string, number>()
    for (const { usage } of own) if (usage) addAll(credits, usage.credits)
    const sum = (figure: (run: TimelineRun) => number | undefined) =>
      own.reduce((total, run) => total + (figure(run) ?? 0), 0)
    return {
      dayMs,
      runs: own,
      cost: sum(({ usage }) => usage?.cost),
      credits,
      tokens: sum(({ usage }) => usage?.tokens),
      agentMs: sum(({ durationMs }) => durationMs),
    }
  })
}

/** Short name of a well-known model, like "Opus 4.5". Returns other ids unchanged. */
export function shortModelName(model: string): string {
  const id = model
    .replace(/^[^/]*\//, '')
    .replace(/\[[^\]]*\]$/, '')
    .replace(/-\d{8}$/, '')
  const claude = /^claude-([a-z]+)((?:-\d{1,2})+)(?:-(.+))?$/.exec(id)
  if (claude) {
    const [, tier = '', version = '', variant] = claude
    const parts = [capitalized(tier), version.slice(1).replaceAll('-', '.'), variant?.replaceAll('-', ' ')]
    return parts.filter(Boolean).join(' ')
  }
  const other = /^(gpt|gemini)-([^-]+)(?:-(.+))?$/.exec(id)
  if (!other) return model
  const [, family, version = '', variant = ''] = other
  const name = family === 'gpt' ? `GPT-${version}` : `Gemini ${version}`
  return [name, ...variant.split('-').filter(Boolean).map(capitalized)].join(' ')
}
