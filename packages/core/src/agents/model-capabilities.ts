import type { RuntimeModel } from '../runtimes/runtime-models.ts'
import type { Agent } from '../types/agent.ts'

// A runtime's model catalog lists the thinking levels and service tiers that each model accepts.

/** A context window tag, as in "opus[1m]". It doesn't change what the model supports. */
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

/** Providers whose default model is set in a config file on the machine, so the catalog doesn't know it. */
const PROVIDERS_WITH_OWN_DEFAULT = new Set(['codex', 'omp'])

/**
 * Returns the catalog entry that defines the thinking levels for a selected model, or for the default one if `model` is
 * empty.
 */
export function pickModelEntry(
  models: readonly RuntimeModel[],
  model: string,
  provider: string,
): RuntimeModel | undefined {
  if (model) return findModelCapabilityEntry(models, model, provider)
  if (PROVIDERS_WITH_OWN_DEFAULT.has(provider)) return undefined
  return models.find((entry) => entry.default) ?? models[0]
}

/** Id of the explicit Standard tier. */
export const STANDARD_SERVICE_TIER = 'default'

export const offersExplicitStandardTier = (models: readonly RuntimeModel[]): boolean =>
  models.some((entry) => entry.supports_explicit_standard_service_tier === true)

interface ModelChange {
  provider: string
  /** The new model. Empty for the runtime's default. */
  model: string
  /** The agent's stored thinking level and service tier. Each is empty if none was chosen. */
  thinkingLevel: string
  serviceTier: string
  /** Undefined until model discovery has succeeded. */
  catalog?: readonly RuntimeModel[] | undefined
}

/**
 * Builds the update for a model change. Clears the level and tier if the new model doesn't support them, and keeps them
 * if unknown.
 */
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
