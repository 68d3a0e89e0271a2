import { afterEach, expect, it } from 'vitest'
import { useCustomPricingStore } from '../runtimes/custom-pricing-store.ts'
import { isModelPriced, MODEL_PRICING, modelGroupingKey, pricingKey, resolvePricing } from './model-pricing.ts'
import { pricingCandidates } from './pricing-candidates.ts'

afterEach(() => useCustomPricingStore.setState({ pricings: {} }))

it.each([
  {
    model: 'anthropic/claude-sonnet-4.5-20250929[1m]',
    ids: [
      'anthropic/claude-sonnet-4.5-20250929[1m]',
      'claude-sonnet-4.5-20250929[1m]',
      'claude-sonnet-4-5-20250929[1m]',
      'claude-sonnet-4-5-20250929',
      'claude-sonnet-4-5',
    ],
  },
  {
    model: 'us.anthropic.claude-opus-4-1-20250805-v1:0',
    ids: ['us.anthropic.claude-opus-4-1-20250805-v1:0', 'claude-opus-4-1-20250805', 'claude-opus-4-1'],
  },
  {
    model: 'global.anthropic.claude-sonnet-4-5-20250929-v1:0[1m]',
    ids: [
      'global.anthropic.claude-sonnet-4-5-20250929-v1:0[1m]',
      'global.anthropic.claude-sonnet-4-5-20250929-v1:0',
      'claude-sonnet-4-5-20250929',
      'claude-sonnet-4-5',
    ],
  },
  { model: 'openrouter/google/gemini-2.5-pro', ids: ['openrouter/google/gemini-2.5-pro', 'gemini-2.5-pro'] },
  { model: 'Gemini 2.5 Pro (high)', ids: ['Gemini 2.5 Pro (high)', 'gemini-2.5-pro'] },
  { model: 'gemini-2.5-flash-high', ids: ['gemini-2.5-flash-high', 'gemini-2.5-flash'] },
  { model: 'gpt-5-2025-08-07', ids: ['gpt-5-2025-08-07', 'gpt-5'] },
  { model: 'claude-opus-4-5-latest', ids: ['claude-opus-4-5-latest', 'claude-opus-4-5'] },
  { model: 'qwen3:8b', ids: ['qwen3:8b', '8b'] },
  { provider: 'openai', model: 'gpt-5', ids: ['openai/gpt-5', 'gpt-5'] },
  { provider: ' Cursor ', model: 'gpt-5-high-fast', ids: ['cursor/gpt-5-high-fast', 'cursor/gpt-5-fast'] },
  {
    provider: 'cursor',
    model: 'GPT-5[reasoning=high, fast=true]',
    ids: ['cursor/GPT-5[reasoning=high, fast=true]', 'cursor/gpt-5-fast'],
  },
  {
    provider: 'cursor',
    model: 'claude-4.5-sonnet-thinking',
    ids: [
      'cursor/claude-4.5-sonnet-thinking',
      'cursor/claude-4-5-sonnet-thinking',
      'cursor/claude-4.5-sonnet',
      'claude-4.5-sonnet',
      'claude-4.5-sonnet-thinking',
      'claude-4-5-sonnet-thinking',
    ],
  },
  { provider: 'cursor', model: 'cursor-small', ids: ['cursor/cursor-small', 'cursor/small', 'small', 'cursor-small'] },
  {
    provider: 'antigravity',
    model: 'Claude Sonnet 4.5 (Thinking)',
    ids: [
      'antigravity/Claude Sonnet 4.5 (Thinking)',
      'antigravity/claude-sonnet-4-5',
      'Claude Sonnet 4.5 (Thinking)',
      'claude-sonnet-4-5',
    ],
  },
])('looks for the price of $model from $provider', ({ model, provider, ids }) =>
  expect([...pricingCandidates(model, provider)]).toEqual(ids),
)

it('understands the display names of other programs', () => {
  const last = (model: string) => pricingCandidates(model, 'antigravity').at(-1)
  expect(last('GPT-OSS 120B (Medium)')).toBe('gpt-oss-120b')
  expect(last('google/claude-opus-4.5-thinking')).toBe('claude-opus-4-5')
})

const price = { input: 1, output: 2, cacheRead: 3, cacheWrite: 4 }
const enter = (key: string) => useCustomPricingStore.getState().setCustomPricing(key, price)

it('prefers the built-in price, whatever a person has entered', () => {
  enter('openai/gpt-5-2025-08-07')
  expect(resolvePricing('gpt-5-2025-08-07', 'openai')).toBe(MODEL_PRICING.get('gpt-5'))
})

it.each(['claude-4.5-sonnet-thinking', 'sonnet-4.5', 'claude-sonnet-4-5'])(
  'knows the price of %s from cursor',
  (model) => expect(resolvePricing(model, 'cursor')).toEqual(MODEL_PRICING.get('claude-sonnet-4-5')),
)

it('takes a price without a provider for all of them, but never for a fast variant', () => {
  enter('homemade')
  expect(resolvePricing('homemade', 'codex')).toEqual(price)
  expect(resolvePricing('homemade', 'cursor')).toEqual(price)
  expect(resolvePricing('homemade-fast', 'cursor')).toBeUndefined()
})

it('has no price for models that it does not know', () => {
  for (const model of ['constructor', '__proto__', '', undefined]) expect(isModelPriced(model, 'codex')).toBe(false)
})

it('groups models with a price across providers', () => {
  expect(modelGroupingKey('gpt-5', 'codex')).toBe('gpt-5')
  expect(modelGroupingKey('homemade', ' Codex')).toBe('codex/homemade')
  expect(pricingKey('codex/homemade', 'codex')).toBe('codex/homemade')
  expect([modelGroupingKey(undefined, 'codex'), modelGroupingKey('')]).toEqual(['codex', 'unknown'])
})
