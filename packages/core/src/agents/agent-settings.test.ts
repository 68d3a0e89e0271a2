/*
 * Pins down the rules behind an agent's settings: what a change of the model clears or fills in,
 * which catalog entry a model name leads to, whom an access setting admits, and which conversation
 * starters are valid and offered. The functions are called directly with plain values. The model
 * tests share `catalog`, whose entries differ in the levels and tiers they list, so that a case
 * picks a rule by picking a model.
 */
import { describe, expect, it } from 'vitest'
import type { RuntimeModel } from '../runtimes/runtime-models.ts'
import type { Agent, AgentStarter } from '../types/agent.ts'
import { effectiveAccessScope } from './access-scope.ts'
import { isStarterValid, selectConversationStarters, startersEqual } from './conversation-starters.ts'
import { buildModelChangeUpdate, findModelCapabilityEntry, pickModelEntry } from './model-capabilities.ts'
import { isAdvancedSection } from './settings-sections.ts'

const levels = (...values: string[]) => ({ supported_levels: values.map((value) => ({ value })) })
const catalog: RuntimeModel[] = [
  { id: 'plain' },
  {
    id: 'big',
    default: true,
    thinking: { ...levels('low', 'high'), default_level: 'low' },
    service_tiers: [{ id: 'fast' }],
  },
  { id: 'bare', thinking: levels('low') },
]
/**
 * The added entry is not the model under test. Its presence alone lets `plain` keep the tier
 * `default`, which the same change clears with the shorter catalog.
 */
const withStandard = [...catalog, { id: 'new', supports_explicit_standard_service_tier: true }]

describe('a change of the model', () => {
  const change = { provider: 'claude', model: 'big', thinkingLevel: '', serviceTier: '', catalog }
  // The last column holds what the update contains besides the model. An empty string clears a
  // setting, while a missing field leaves it as it is. For example, `big` doesn't support `max`:
  // with claude the level becomes empty, but with zcode it becomes `low`, the model's default.
  it.each<[string, Partial<Parameters<typeof buildModelChangeUpdate>[0]>, Partial<Agent>]>([
    ['keeps what the model accepts', { thinkingLevel: 'high', serviceTier: 'fast' }, {}],
    [
      'clears what it does not',
      { thinkingLevel: 'max', serviceTier: 'slow' },
      { thinking_level: '', service_tier: '' },
    ],
    ['clears nothing without a catalog', { thinkingLevel: 'max', catalog: undefined }, {}],
    ['clears nothing for an unlisted model', { model: 'other', thinkingLevel: 'max' }, {}],
    ['clears nothing for the default model', { model: '', thinkingLevel: 'max', provider: 'zcode' }, {}],
    ['takes the default for a lost level', { provider: 'zcode', thinkingLevel: 'max' }, { thinking_level: 'low' }],
    ['fills in a level that must be there', { provider: 'zcode' }, { thinking_level: 'low' }],
    ['has no default to fill in', { provider: 'zcode', model: 'bare' }, {}],
    [
      'clears a lost level without default',
      { provider: 'zcode', model: 'bare', thinkingLevel: 'x' },
      { thinking_level: '' },
    ],
    ['keeps the standard tier', { model: 'plain', serviceTier: 'default', catalog: withStandard }, {}],
    ['clears the standard tier', { model: 'plain', serviceTier: 'default' }, { service_tier: '' }],
    ['keeps the size of the context', { model: 'big[1m]', thinkingLevel: 'max' }, { thinking_level: '' }],
  ])('%s', (_what, given, expected) => {
    const input = { ...change, ...given }
    // `toEqual` treats a field set to undefined like a missing one, so these cases don't tell the
    // two apart.
    expect(buildModelChangeUpdate(input)).toEqual({ model: input.model, ...expected })
  })
})

// The suffix `[1m]` is ignored in the lookup for claude, but not for codex. A leading zero or a
// capital M makes it part of the name, and no entry has that name.
it.each([
  ['claude', 'big[1m]', 'big'],
  ['claude', 'big[01m]', undefined],
  ['claude', 'big[1M]', undefined],
  ['codex', 'big[1m]', undefined],
  ['claude', '', undefined],
])('finds for %s the model %j: %j', (provider, model, id) =>
  expect(findModelCapabilityEntry(catalog, model, provider)?.id).toBe(id),
)

it.each([
  ['claude', 'big'],
  ['codex', undefined],
  ['omp', undefined],
])('offers for the default model of %s the levels of %j', (provider, id) => {
  expect(pickModelEntry(catalog, '', provider)?.id).toBe(id)
  // The shortened catalog has no entry marked as default, so claude gets the first one. For the
  // other providers `id && 'plain'` stays undefined: they get no entry in either case.
  expect(pickModelEntry(catalog.slice(0, 1), '', provider)?.id).toBe(id && 'plain')
})

// The mode comes before the targets: a private agent stays with its owner even if a workspace
// target is left over. Among the targets, the workspace outweighs single members.
it.each<[Agent['permission_mode'], Agent['invocation_targets'], string]>([
  ['private', [{ target_type: 'workspace' }], 'owner-only'],
  ['public_to', [{ target_type: 'member', target_id: 'ann' }, { target_type: 'workspace' }], 'workspace'],
  ['public_to', [{ target_type: 'team', target_id: 't' }], 'specific-people'],
  ['public_to', [], 'owner-only'],
])('%s access with %j is for %s', (mode, targets, scope) => expect(effectiveAccessScope(mode, targets)).toBe(scope))

it('offers the general starters until an agent has complete ones of its own', () => {
  const [fallback, own, blank]: AgentStarter[][] = [
    [{ label: 'Hello', prompt: 'Say hello' }],
    [{ label: 'Plan', prompt: 'Plan my day' }],
    [{ label: ' ', prompt: 'Plan' }],
  ]
  expect(selectConversationStarters(blank, fallback!)).toEqual({ starters: fallback, isFallback: true })
  // An incomplete starter is dropped by itself. The general ones return only when no complete
  // starter remains.
  expect(selectConversationStarters([...blank!, ...own!], fallback!)).toEqual({ starters: own, isFallback: false })
  expect([startersEqual([...own!, ...blank!], [...blank!, ...own!]), startersEqual(own!, [...own!])]).toEqual([
    false,
    true,
  ])
})

// Both limits are inclusive. The emoji takes two UTF-16 units, so 80 of them have a `length` of
// 160, and a check of `length` would wrongly refuse this label.
it.each([
  ['all that fits', '🙂'.repeat(80), 'a'.repeat(4000), true],
  ['a long label', 'a'.repeat(81), 'Plan', false],
  ['a long prompt', 'Plan', 'a'.repeat(4001), false],
  ['an empty prompt', 'Plan', ' ', false],
])('checks a starter with %s', (_, label, prompt, isValid) => expect(isStarterValid({ label, prompt })).toBe(isValid))

it.each([
  ['composio_mcp', true],
  ['work', false],
  [null, false],
])('the address part %j names a section of the settings: %s', (value, expected) =>
  expect(isAdvancedSection(value)).toBe(expected),
)
