import { getCustomPricing, type ModelPricing } from '../runtimes/custom-pricing-store.ts'
import { normalizeProvider, pricingCandidates, qualify } from './pricing-candidates.ts'

/** Creates a price entry. Providers without a separate price for cache writes charge the input price. */
const price = (input: number, output: number, cacheRead: number, cacheWrite = input): ModelPricing => ({
  input,
  output,
  cacheRead,
  cacheWrite,
})

/**
 * The providers' list prices in December 2025, in dollars per million tokens, for standard speed and short prompts.
 * Models without a known price are omitted instead of guessed. People can enter a price for them.
 */
export const MODEL_PRICING: ReadonlyMap<string, ModelPricing> = new Map([
  ['claude-opus-4-5', price(5, 25, 0.5, 6.25)],
  ['claude-opus-4-1', price(15, 75, 1.5, 18.75)],
  ['claude-opus-4', price(15, 75, 1.5, 18.75)],
  ['claude-sonnet-4-5', price(3, 15, 0.3, 3.75)],
  ['claude-sonnet-4', price(3, 15, 0.3, 3.75)],
  ['claude-3-7-sonnet', price(3, 15, 0.3, 3.75)],
  ['claude-3-5-sonnet', price(3, 15, 0.3, 3.75)],
  ['claude-haiku-4-5', price(1, 5, 0.1, 1.25)],
  ['claude-3-5-haiku', price(0.8, 4, 0.08, 1)],

  ['gemini-3-pro', price(2, 12, 0.2)],
  ['gemini-3-pro-preview', price(2, 12, 0.2)],
  ['gemini-3-flash', price(0.5, 3, 0.05)],
  ['gemini-3-flash-preview', price(0.5, 3, 0.05)],
  ['gemini-2.5-pro', price(1.25, 10, 0.125)],
  ['gemini-2.5-flash', price(0.3, 2.5, 0.03)],
  ['gemini-2.5-flash-lite', price(0.1, 0.4, 0.01)],

  ['gpt-5.2', price(1.75, 14, 0.175)],
  ['gpt-5.2-codex', price(1.75, 14, 0.175)],
  ['gpt-5.1', price(1.25, 10, 0.125)],
  ['gpt-5.1-codex', price(1.25, 10, 0.125)],
  ['gpt-5.1-codex-max', price(1.25, 10, 0.125)],
  ['gpt-5.1-codex-mini', price(0.25, 2, 0.025)],
  ['gpt-5', price(1.25, 10, 0.125)],
  ['gpt-5-codex', price(1.25, 10, 0.125)],
  ['gpt-5-mini', price(0.25, 2, 0.025)],
  ['gpt-5-nano', price(0.05, 0.4, 0.005)],

  ['cursor/auto', price(1.25, 6, 0.25)],
  ['cursor/composer-1', price(1.25, 10, 0.125)],
  ['cursor/gpt-5-fast', price(2.5, 20, 0.25)],
  // Models used through Cursor. It charges the providers' prices, but has its own model names.
  ['cursor/claude-4.5-opus', price(5, 25, 0.5, 6.25)],
  ['cursor/opus-4.5', price(5, 25, 0.5, 6.25)],
  ['cursor/claude-4.5-sonnet', price(3, 15, 0.3, 3.75)],
  ['cursor/sonnet-4.5', price(3, 15, 0.3, 3.75)],
  ['cursor/claude-4-sonnet', price(3, 15, 0.3, 3.75)],
  ['cursor/claude-4.5-haiku', price(1, 5, 0.1, 1.25)],
])

/**
 * The price of a model: the built-in one, or else one that the person has entered. Memoised results must depend on the
 * `pricings` of `useCustomPricingStore`.
 */
export function resolvePricing(model: string | null | undefined, provider?: string | null): ModelPricing | undefined {
  if (!model) return undefined
  const candidates = pricingCandidates(model, provider)
  const listed = candidates.find((id) => MODEL_PRICING.has(id))
  if (listed !== undefined) return MODEL_PRICING.get(listed)
  for (const id of candidates) {
    const custom = getCustomPricing(id)
    if (custom) return custom
  }
  return undefined
}

export const isModelPriced = (model: string | null | undefined, provider?: string | null): boolean =>
  resolvePricing(model, provider) !== undefined

/** The key under which a price that a person enters is stored. */
export function pricingKey(model: string, provider?: string | null): string {
  const name = normalizeProvider(provider)
  return name === '' ? model : qualify(name, model)
}

/** A model with a built-in price costs the same for every provider, so its rows are merged. */
const isSelfResolvingId = (model: string) => isModelPriced(model)

/** The key for grouping usage by model. Models without a price are grouped by provider too. */
export function modelGroupingKey(model: string | null | undefined, provider?: string | null): string {
  if (!model) return normalizeProvider(provider) || 'unknown'
  return isSelfResolvingId(model) ? model : pricingKey(model, provider)
}
