import type { ModelPricing } from '../runtimes/custom-pricing-store.ts'
import type { TaskUsage } from '../types/task.ts'
import { isModelPriced, pricingKey, resolvePricing } from './model-pricing.ts'

/** What one model used, in a run, on a day or for an agent. No token counts in two of the four sums. */
export interface UsageRow extends TaskUsage {
  /** "YYYY-MM-DD", in the time zone that was asked for. */
  date?: string
  agent_id?: string
  /** Empty for runs that no squad triggered. */
  squad_id?: string
  task_count?: number
}

/** A figure for each kind of token: their number, or their cost in dollars. */
export interface TokenBuckets {
  input: number
  output: number
  cacheRead: number
  cacheWrite: number
}
export type CostBreakdown = TokenBuckets

const COST_USD_TICKS_PER_USD = 10_000_000_000
const MICROS = 1_000_000

const sumOf = ({ input, output, cacheRead, cacheWrite }: TokenBuckets) => input + output + cacheRead + cacheWrite

const combine = (one: TokenBuckets, other: TokenBuckets, join: (a: number, b: number) => number): TokenBuckets => ({
  input: join(one.input, other.input),
  output: join(one.output, other.output),
  cacheRead: join(one.cacheRead, other.cacheRead),
  cacheWrite: join(one.cacheWrite, other.cacheWrite),
})

const worth = (tokens: TokenBuckets, pricing: ModelPricing) =>
  combine(tokens, pricing, (count, dollars) => (count * dollars) / MICROS)

const tokensOf = (row: TaskUsage): TokenBuckets => ({
  input: row.input_tokens ?? 0,
  output: row.output_tokens ?? 0,
  cacheRead: row.cache_read_tokens ?? 0,
  cacheWrite: row.cache_write_tokens ?? 0,
})

const serverCost = ({ cost_usd_ticks = 0 }: TaskUsage) => cost_usd_ticks / COST_USD_TICKS_PER_USD

/** The tokens that the server has not priced. */
export function uncostedTokens(row: TaskUsage): TokenBuckets {
  // Older servers do not tell: they priced everything or nothing.
  if (row.uncosted_input_tokens === undefined)
    return serverCost(row) > 0 ? { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 } : tokensOf(row)
  return {
    input: row.uncosted_input_tokens,
    output: row.uncosted_output_tokens ?? 0,
    cacheRead: row.uncosted_cache_read_tokens ?? 0,
    cacheWrite: row.uncosted_cache_write_tokens ?? 0,
  }
}

/** In dollars: what the server priced, and the rest at this client's prices. */
export function estimateCost(row: TaskUsage): number {
  const pricing = resolvePricing(row.model, row.provider)
  return serverCost(row) + (pricing ? sumOf(worth(uncostedTokens(row), pricing)) : 0)
}

/** The same cost for each kind of token. */
export function estimateCostBreakdown(row: TaskUsage): CostBreakdown {
  const server = serverCost(row)
  const pricing = resolvePricing(row.model, row.provider)
  if (!pricing) return { input: server, output: 0, cacheRead: 0, cacheWrite: 0 }
  const uncosted = uncostedTokens(row)
  const estimated = worth(uncosted, pricing)
  if (server <= 0) return estimated
  // The server tells one sum, which is spread as this client would have priced the same tokens.
  const weights = worth(
    combine(tokensOf(row), uncosted, (all, rest) => all - rest),
    pricing,
  )
  const total = sumOf(weights)
  if (total <= 0) return { ...estimated, input: estimated.input + server }
  return combine(estimated, weights, (dollars, weight) => dollars + weight * (server / total))
}

/** What reading from the cache saved against sending the same input again. */
export function estimateCacheSavings(row: TaskUsage): number {
  const pricing = resolvePricing(row.model, row.provider)
  return pricing ? (tokensOf(row).cacheRead * (pricing.input - pricing.cacheRead)) / MICROS : 0
}

/** The keys of models whose tokens still need a price. */
export function collectUnmappedModels(rows: readonly TaskUsage[]): string[] {
  const keys = new Set<string>()
  for (const row of rows) {
    const { model, provider } = row
    const isCosted = serverCost(row) > 0 && Object.values(uncostedTokens(row)).every((count) => count === 0)
    if (model && !isCosted && !isModelPriced(model, provider)) keys.add(pricingKey(model, provider))
  }
  return [...keys].toSorted((a, b) => (a < b ? -1 : 1))
}

export interface TaskUsageSummary extends TokenBuckets {
  tokens: number
  /** In dollars. */
  cost: number
  cacheSavings: number
  /** In the order in which the run used them. */
  models: string[]
  /** Credits by provider. They have no price in dollars. */
  credits: ReadonlyMap<string, number>
}

/** Sums up one run. Without any figures the answer is undefined, which does not mean that the run was free. */
export function summarizeTaskUsage(slices: readonly TaskUsage[] | null | undefined): TaskUsageSummary | undefined {
  if (!slices?.length) return undefined
  let sums: TokenBuckets = { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 }
  let [cost, cacheSavings] = [0, 0]
  const credits = new Map<string, number>()
  // Priced slice by slice: each may be of another model.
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
  return { ...sums, tokens: sumOf(sums), cost, cacheSavings, models, credits }
}
