import { byCodeUnits } from '../lib/by-code-units.ts'
import type { ModelPricing } from '../runtimes/custom-pricing-store.ts'
import type { TaskUsage } from '../types/task.ts'
import { isModelPriced, pricingKey, resolvePricing } from './model-pricing.ts'

/** The usage of one model in a run, on a day or by an agent. The four token counts don't overlap. */
export interface UsageRow extends TaskUsage {
  /** "YYYY-MM-DD" in the requested time zone. */
  date?: string
  agent_id?: string
  /** The squad that caused the runs. Empty for runs without a squad. */
  squad_id?: string
  task_count?: number
}

/** A value for each kind of token: their number, or their cost in dollars. */
export interface TokenBuckets {
  input: number
  output: number
  cacheRead: number
  cacheWrite: number
}
export type CostBreakdown = TokenBuckets

const COST_USD_TICKS_PER_USD = 10_000_000_000
const MICROS = 1_000_000

export const totalTokens = ({ input, output, cacheRead, cacheWrite }: TokenBuckets) =>
  input + output + cacheRead + cacheWrite

const combine = (one: TokenBuckets, other: TokenBuckets, join: (a: number, b: number) => number): TokenBuckets => ({
  input: join(one.input, other.input),
  output: join(one.output, other.output),
  cacheRead: join(one.cacheRead, other.cacheRead),
  cacheWrite: join(one.cacheWrite, other.cacheWrite),
})

/** Adds values to running sums. */
export function addBuckets(sums: TokenBuckets, { input, output, cacheRead, cacheWrite }: TokenBuckets): void {
  sums.input += input
  sums.output += output
  sums.cacheRead += cacheRead
  sums.cacheWrite += cacheWrite
}

const costOfTokens = (tokens: TokenBuckets, pricing: ModelPricing) =>
  combine(tokens, pricing, (count, dollars) => (count * dollars) / MICROS)

export const tokensOf = (row: TaskUsage): TokenBuckets => ({
  input: row.input_tokens ?? 0,
  output: row.output_tokens ?? 0,
  cacheRead: row.cache_read_tokens ?? 0,
  cacheWrite: row.cache_write_tokens ?? 0,
})

const serverCost = ({ cost_usd_ticks = 0 }: TaskUsage) => cost_usd_ticks / COST_USD_TICKS_PER_USD

/** Returns the tokens for which the server hasn't computed a cost. */
export function uncostedTokens(row: TaskUsage): TokenBuckets {
  // Older servers omit these counts. They have computed the cost of either all tokens or none.
  if (row.uncosted_input_tokens === undefined)
    return serverCost(row) > 0 ? { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 } : tokensOf(row)
  return {
    input: row.uncosted_input_tokens,
    output: row.uncosted_output_tokens ?? 0,
    cacheRead: row.uncosted_cache_read_tokens ?? 0,
    cacheWrite: row.uncosted_cache_write_tokens ?? 0,
  }
}

/** The cost in dollars: the server's amount, plus an estimate for all tokens that it doesn't include. */
export function estimateCost(row: TaskUsage): number {
  const pricing = resolvePricing(row.model, row.provider)
  return serverCost(row) + (pricing ? totalTokens(costOfTokens(uncostedTokens(row), pricing)) : 0)
}

/** Splits the result of `estimateCost` by kind of token. */
export function estimateCostBreakdown(row: TaskUsage): CostBreakdown {
  const server = serverCost(row)
  const pricing = resolvePricing(row.model, row.provider)
  if (!pricing) return { input: server, output: 0, cacheRead: 0, cacheWrite: 0 }
  const uncosted = uncostedTokens(row)
  const estimated = costOfTokens(uncosted, pricing)
  if (server <= 0) return estimated
  // The server only returns a total, which is split in proportion to this client's prices.
  const weights = costOfTokens(
    combine(tokensOf(row), uncosted, (all, rest) => all - rest),
    pricing,
  )
  const total = totalTokens(weights)
  if (total <= 0) return { ...estimated, input: estimated.input + server }
  return combine(estimated, weights, (dollars, weight) => dollars + weight * (server / total))
}

/** The savings from reading cached tokens, compared with sending them as new input. */
export function estimateCacheSavings(row: TaskUsage): number {
  const pricing = resolvePricing(row.model, row.provider)
  return pricing ? (tokensOf(row).cacheRead * (pricing.input - pricing.cacheRead)) / MICROS : 0
}

/** The keys of models without a known price. */
export function collectUnmappedModels(rows: readonly TaskUsage[]): string[] {
  const keys = new Set<string>()
  for (const row of rows) {
    const { model, provider } = row
    const isCosted = serverCost(row) > 0 && Object.values(uncostedTokens(row)).every((count) => count === 0)
    if (model && !isCosted && !isModelPriced(model, provider)) keys.add(pricingKey(model, provider))
  }
  return [...keys].toSorted(byCodeUnits)
}

export interface TaskUsageSummary extends TokenBuckets {
  tokens: number
  /** The total cost in dollars. */
  cost: number
  cacheSavings: number
  /** The models that the run used, in the order of their first use. */
  models: string[]
  /** The charged credits by provider. They can't be converted to dollars. */
  credits: ReadonlyMap<string, number>
}

/** Adds up the usage of a run. Returns undefined if no usage is known, which doesn't mean that the run was free. */
export function summarizeTaskUsage(slices: readonly TaskUsage[] | null | undefined): TaskUsageSummary | undefined {
  if (!slices?.length) return undefined
  let sums: TokenBuckets = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 }
  let [cost, cacheSavings] = [0, 0]
  const credits = new Map<string, number>()
  // Costs are computed for each part, because parts can use different models.
  for (const slice of slices) {
    sums = combine(sums, tokensOf(slice), (sum, count) => sum + count)
    cost += estimateCost(slice)
    cacheSavings += estimateCacheSavings(slice)
    const { credits_micros } = slice
    if (!credits_micros) continue
    const provider = slice.provider || 'unknown'
    credits.set(provider, (credits.get(provider) ?? 0) + credits_micros / MICROS)
  }
  const models = [...new Set(slices.flatMap(({ model }) => model || []))]
  return { ...sums, tokens: totalTokens(sums), cost, cacheSavings, models, credits }
}
