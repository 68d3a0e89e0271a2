import type { RuntimeModel } from '../runtimes/runtime-models.ts'
import type { Agent } from '../types/agent.ts'

// A runtime tells which thinking levels and service tiers each of its models accepts.

/** One model can be listed with several sizes of context, as in "opus[1m]". They have the same abilities. */
const CONTEXT_WINDOW_RE = /\[[1-9]\d*[km]\]$/

export const modelIdForCapabilityLookup = (provider: string, model: string): string =>
  provider === 'claude' ? model.replace(CONTEXT_WINDOW_RE, '') : model

export function findModelCapabilityEntry(
  models: readonly RuntimeModel[],
  model: string,
  provider: string,
): RuntimeModel | undefined {
  if (!model) return undefined
  const wanted = modelIdForCapabilityLookup(provider, model)
  return models.find(({ id }) => modelIdForCapabilityLookup(provider, id) === wanted)
}

/** This provider's program refuses to start a reasoning model without a level. */
export const thinkingLevelRequiredForProvider = (provider: string): boolean => provider === 'zcode'

/** These read their default model from a configuration on the machine, so the catalog can't tell which it is. */
const PROVIDERS_WITH_OWN_DEFAULT = new Set(['codex', 'omp'])

/** The model whose thinking levels are offered. */
export function pickModelEntry(
  models: readonly RuntimeModel[],
  model: string,
  provider: string,
): RuntimeModel | undefined {
  if (model) return findModelCapabilityEntry(models, model, provider)
  if (PROVIDERS_WITH_OWN_DEFAULT.has(provider)) return undefined
  return models.find((entry) => entry.default) ?? models[0]
}

/** Stands for the standard speed, where a program accepts that as an explicit choice. */
export const STANDARD_SERVICE_TIER = 'default'

export const offersExplicitStandardTier = (models: readonly RuntimeModel[]): boolean =>
  models.some((entry) => entry.supports_explicit_standard_service_tier === true)

interface ModelChange {
  provider: string
  /** The new model. Empty for the runtime's default. */
  model: string
  /** Both as stored. Empty for none. */
  thinkingLevel: string
  serviceTier: string
  /** Absent while the runtime's models are not known. */
  catalog?: readonly RuntimeModel[] | undefined
}

/** One update that changes the model and drops what the new one does not accept. What can't be looked up is kept. */
export function buildModelChangeUpdate({
  provider,
  model,
  thinkingLevel,
  serviceTier,
  catalog = [],
}: ModelChange): Pick<Agent, 'model' | 'thinking_level' | 'service_tier'> {
  const entry = findModelCapabilityEntry(catalog, model, provider)
  if (!entry) return { model }

  const defaultLevel = (thinkingLevelRequiredForProvider(provider) && entry.thinking?.default_level) || ''
  const keepsLevel = thinkingLevel
    ? entry.thinking?.supported_levels?.some(({ value }) => value === thinkingLevel)
    : !defaultLevel
  const keepsTier =
    !serviceTier ||
    entry.service_tiers?.some(({ id }) => id === serviceTier) ||
    (serviceTier === STANDARD_SERVICE_TIER && offersExplicitStandardTier(catalog))
  return { model, ...(!keepsLevel && { thinking_level: defaultLevel }), ...(!keepsTier && { service_tier: '' }) }
}
