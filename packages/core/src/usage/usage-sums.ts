import { modelGroupingKey } from './model-pricing.ts'
import {
  addBuckets,
  estimateCost,
  estimateCostBreakdown,
  totalTokens,
  tokensOf,
  type TokenBuckets,
  type UsageRow,
} from './usage-cost.ts'
import { addDaysIso, todayIso } from './usage-dates.ts'
import { buildWeekShells, sumByDay, sumByWeek, type DayShell, type WeekShell } from './usage-periods.ts'

export interface CostByRow {
  /** What the row is about: an agent's id, or the key of `modelGroupingKey`. */
  key: string
  tokens: number
  cost: number
  taskCount: number
}

/**
 * Costs in dollars by kind of token, rounded to cents. The total is the sum of the rounded parts, so that it matches
 * what is displayed.
 */
export type CostStack = TokenBuckets & { total: number }
export type CostStackPoint = CostStack & (DayShell | WeekShell)

const noTokens = (): TokenBuckets => ({ input: 0, output: 0, cacheRead: 0, cacheWrite: 0 })

export const tokensIn = (row: UsageRow): number => totalTokens(tokensOf(row))

const addTokens = (sums: TokenBuckets, row: UsageRow) => addBuckets(sums, tokensOf(row))
const addCost = (sums: TokenBuckets, row: UsageRow) => addBuckets(sums, estimateCostBreakdown(row))

const toCents = (dollars: number) => Math.round(dollars * 100) / 100

function roundStack<Point extends TokenBuckets>(point: Point): Point & CostStack {
  const [input, output] = [toCents(point.input), toCents(point.output)]
  const [cacheRead, cacheWrite] = [toCents(point.cacheRead), toCents(point.cacheWrite)]
  return { ...point, input, output, cacheRead, cacheWrite, total: toCents(input + output + cacheRead + cacheWrite) }
}

export const aggregateDailyTokens = (usage: readonly UsageRow[]) => sumByDay(usage, noTokens, addTokens)
export const aggregateDailyCost = (usage: readonly UsageRow[]) => sumByDay(usage, noTokens, addCost).map(roundStack)

export function aggregateByWeek(
  usage: readonly UsageRow[],
  tz: string | undefined,
  weekCount: number,
  earliestDay?: string,
) {
  const weeks = buildWeekShells(tz, weekCount, earliestDay)
  return {
    weeklyTokens: sumByWeek(usage, weeks, earliestDay, noTokens, addTokens),
    weeklyCostStack: sumByWeek(usage, weeks, earliestDay, noTokens, addCost).map(roundStack),
  }
}

/** Tokens and cost by key, in the order of their first row. */
function sumByKey(rows: readonly UsageRow[], keyOf: (row: UsageRow) => string): CostByRow[] {
  const sums = new Map<string, CostByRow>()
  for (const row of rows) {
    const key = keyOf(row)
    let sum = sums.get(key)
    if (!sum) sums.set(key, (sum = { key, tokens: 0, cost: 0, taskCount: 0 }))
    sum.tokens += tokensIn(row)
    sum.cost += estimateCost(row)
    sum.taskCount += row.task_count ?? 0
  }
  return [...sums.values()]
}

const modelKey = ({ model, provider }: UsageRow) => modelGroupingKey(model, provider)
const byCost = (a: CostByRow, b: CostByRow) => b.cost - a.cost

export const aggregateCostByAgent = (rows: readonly UsageRow[]): CostByRow[] =>
  sumByKey(rows, ({ agent_id = '' }) => agent_id).toSorted(byCost)

/**
 * Adds up tokens and cost by model, highest cost first. `taskCount` is always 0, because a run can use several models.
 */
export const aggregateCostByModel = (rows: readonly UsageRow[]): CostByRow[] =>
  sumByKey(rows, modelKey)
    .map((row) => ({ ...row, taskCount: 0 }))
    .toSorted(byCost)

export function aggregateByDate(usage: readonly UsageRow[]) {
  return {
    dailyTokens: aggregateDailyTokens(usage),
    dailyCost: sumByDay(
      usage,
      () => ({ cost: 0 }),
      (day, row) => (day.cost += estimateCost(row)),
    ).map((day) => ({ ...day, cost: toCents(day.cost) })),
    dailyCostStack: aggregateDailyCost(usage),
    modelDist: sumByKey(usage, modelKey)
      .map(({ key, tokens, cost }) => ({ model: key, tokens, cost }))
      .toSorted((a, b) => b.tokens - a.tokens),
  }
}

/** Splits rows into those of the last `days` days, including today, and those of the same period before. */
export function sliceWindow<Row extends UsageRow>(usage: readonly Row[], days: number, tz?: string) {
  const today = todayIso(tz)
  const [start, previousStart] = [addDaysIso(today, 1 - days), addDaysIso(today, 1 - 2 * days)]
  return {
    filtered: usage.filter(({ date = '' }) => date >= start),
    prevFiltered: usage.filter(({ date = '' }) => date >= previousStart && date < start),
  }
}

/** Adds up the cost of the last `daysBack` days before today, or before an earlier day. */
export function computeCostInWindow(rows: readonly UsageRow[], daysBack: number, tz?: string, offsetDays = 0): number {
  const end = addDaysIso(todayIso(tz), -offsetDays)
  const start = addDaysIso(end, -daysBack)
  return rows.reduce((sum, row) => (row.date && row.date >= start && row.date < end ? sum + estimateCost(row) : sum), 0)
}
