/**
 * Looks up a fixed list of models by the name of an agent program. The lists are built once, when
 * the module loads, through a helper that fills in the usual flags, and a lookup hands out the
 * same object each time, so a caller must not change it. A name without a list gets a single
 * practice entry, while a program that can't list models has an empty list with supported set to
 * false.
 */
type ModelAnswer = {
  models: object[]
  unavailable_models: object[]
  supported: boolean
  cached: boolean
}

/**
 * The spread comes last, so that an entry can override a default, as openclaw does with supported.
 */
const answer = (models: object[], more: Partial<ModelAnswer> = {}): ModelAnswer => ({
  models,
  unavailable_models: [],
  supported: true,
  cached: false,
  ...more,
})

/**
 * Makes each label from its value, so 'low' becomes 'Low'. A value needs at least one character,
 * because the first one is read without a check.
 */
const levels = (...values: string[]) =>
  values.map((value) => ({ value, label: value[0]!.toUpperCase() + value.slice(1) }))

// Invented models in all formats that agent programs return: grouped, with effort levels and service tiers, and unavailable
// ones.
const catalogs: Partial<Record<string, ModelAnswer>> = {
  claude: answer(
    [
      {
        id: 'harbour-3',
        label: 'Harbour 3',
        provider: 'Harbour',
        default: true,
        thinking: { supported_levels: levels('low', 'medium', 'high'), default_level: 'medium' },
        service_tiers: [{ id: 'fast', name: 'Fast', description: 'Answers sooner, and costs more' }],
        supports_explicit_standard_service_tier: true,
      },
      { id: 'harbour-3-small', label: 'Harbour 3 Small', provider: 'Harbour' },
      {
        id: 'meadow-2',
        label: 'Meadow 2',
        provider: 'Meadow',
        thinking: { supported_levels: levels('low', 'high'), default_level: 'low' },
      },
    ],
    { unavailable_models: [{ id: 'harbour-2', label: 'Harbour 2' }] },
  ),
  codex: answer([
    { id: 'quarry', label: 'Quarry', thinking: { supported_levels: levels('minimal', 'low', 'high') } },
    { id: 'quarry-mini', label: 'Quarry Mini', service_tiers: [{ id: 'flex', name: 'Flex' }] },
  ]),
  zcode: answer([
    { id: 'slate', label: 'Slate', thinking: { supported_levels: levels('on', 'max'), default_level: 'on' } },
  ]),
  openclaw: answer([], { supported: false }),
}

/** The models of an agent program. */
export const modelsOf = (provider: string): ModelAnswer =>
  catalogs[provider] ??
  answer([{ id: 'practice', name: 'Practice (no model)', label: 'Practice (no model)', provider: 'practice' }])
