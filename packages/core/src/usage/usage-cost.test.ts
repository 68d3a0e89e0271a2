/*
 * Checks how the server's costs and the client's own prices are combined, for single rows and for
 * whole runs. Before each test, the custom price store is reset to one priced model, so a test may
 * change the prices without affecting the next.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { useCustomPricingStore } from '../runtimes/custom-pricing-store.ts'
import type { TaskUsage } from '../types/task.ts'
import {
  collectUnmappedModels,
  estimateCacheSavings,
  estimateCost,
  estimateCostBreakdown,
  summarizeTaskUsage,
} from './usage-cost.ts'

const pricing = { input: 3, output: 15, cacheRead: 0.3, cacheWrite: 3.75 }
beforeEach(() => useCustomPricingStore.setState({ pricings: { homemade: pricing } }))

const million = 1_000_000
const used: TaskUsage = { model: 'homemade', provider: 'x', input_tokens: million, output_tokens: 100_000 }
/**
 * The presence of this count, even as 0, marks a server that reports which tokens it hasn't
 * priced. Without it, a cost above 0 means that all tokens are priced.
 */
const allCosted = { uncosted_input_tokens: 0 }
const dollars = (count: number) => count * 10_000_000_000

describe('the cost of a row', () => {
  // The tokens in the base row cost $3 for input and $1.50 for output. Two million cache reads add
  // $0.60, which gives 5.1. In the partly priced row, only the million input tokens are added to
  // the server's $2.
  it.each([
    { of: 'an older server that priced it', row: { ...used, cost_usd_ticks: dollars(2.5) }, cost: 2.5 },
    { of: 'an older server that did not', row: { ...used, cache_read_tokens: 2 * million }, cost: 5.1 },
    { of: 'a server that priced all', row: { ...used, ...allCosted, cost_usd_ticks: dollars(2) }, cost: 2 },
    {
      of: 'a server that priced some',
      row: { ...used, uncosted_input_tokens: million, cost_usd_ticks: dollars(2) },
      cost: 5,
    },
    { of: 'a model without a price', row: { ...used, model: 'new', cost_usd_ticks: dollars(1) }, cost: 1 },
    { of: 'a free run', row: { ...used, model: 'new' }, cost: 0 },
  ])('from $of is $cost', ({ row, cost }) => {
    expect(estimateCost(row)).toBeCloseTo(cost, 9)
    const parts = Object.values(estimateCostBreakdown(row))
    expect(parts.reduce((sum, part) => sum + part)).toBeCloseTo(cost, 9)
  })

  it('is spread as the client would price the same tokens', () => {
    // The client's prices give $3 and $1.50, so the server's $2 is split two to one.
    const parts = estimateCostBreakdown({ ...used, ...allCosted, cost_usd_ticks: dollars(2) })
    expect(parts.input).toBeCloseTo(4 / 3, 9)
    expect(parts.output).toBeCloseTo(2 / 3, 9)
  })
})

it('counts what the cache saved, or cost', () => {
  const read = { ...used, cache_read_tokens: million }
  expect(estimateCacheSavings(read)).toBeCloseTo(2.7, 9)
  // If reading the cache costs more than new input, the savings are negative: 3 - 4 = -1.
  useCustomPricingStore.setState({ pricings: { homemade: { ...pricing, cacheRead: 4 } } })
  expect(estimateCacheSavings(read)).toBeCloseTo(-1, 9)
})

it('names the models that need a price', () => {
  const row = (model: string, more: TaskUsage = {}) => ({ ...used, model, provider: 'Codex ', ...more })
  const costed = { ...allCosted, cost_usd_ticks: 1 }
  // The repeated, unnamed, custom-priced and fully costed rows add no key. The last row does,
  // because it has neither a cost nor unpriced tokens, so nothing shows that the server priced it.
  // Capital letters sort first.
  const rows = [row('b'), row('B'), row('a'), row('b'), row(''), row('homemade'), row('c', costed), row('d', allCosted)]
  expect(collectUnmappedModels(rows)).toEqual(['codex/B', 'codex/a', 'codex/b', 'codex/d'])
})

describe('the summary of a run', () => {
  it.each([undefined, null, []])('is missing for %j', (slices) => expect(summarizeTaskUsage(slices)).toBeUndefined())

  it('prices each slice by its own model, and keeps credits apart', () => {
    const summary = summarizeTaskUsage([
      used,
      { ...used, model: 'new', credits_micros: 1_500_000, provider: '' },
      { model: 'homemade', cache_read_tokens: million, credits_micros: 500_000, provider: 'x' },
      { model: 'homemade', credits_micros: 250_000, provider: 'x' },
    ])
    // The model without a price adds its 1.1 million tokens but no cost, so the sum is $4.50 plus
    // $0.30 for the cache reads.
    expect(summary).toMatchObject({ tokens: 3.2 * million, input: 2 * million, models: ['homemade', 'new'] })
    expect(summary?.cost).toBeCloseTo(4.8, 9)
    expect([...(summary?.credits ?? [])]).toEqual([
      ['unknown', 1.5],
      ['x', 0.75],
    ])
  })
})
