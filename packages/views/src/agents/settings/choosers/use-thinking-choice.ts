import { pickModelEntry, thinkingLevelRequiredForProvider } from '@quorvel/core/agents/model-capabilities.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import { useQuery } from '@tanstack/react-query'
import type { ThinkingLevels } from './thinking-picker.tsx'

export interface ModelOfRuntime {
  runtimeId: string | null | undefined
  /** False if the runtime is offline or the viewer may not use it. */
  canDiscoverModels: boolean
  /** The runtime's provider. Empty if it is unknown. */
  provider: string
  /** The model's id. Empty for the default model. */
  model: string
}

interface ThinkingChoice {
  levels: ThinkingLevels
  allowClear: boolean
  /** False if the model has no thinking levels and none is stored. */
  isShown: boolean
}

/** Returns the thinking levels of an agent's model, and whether to show the setting at all. */
export function useThinkingChoice(
  { runtimeId, canDiscoverModels, provider, model }: ModelOfRuntime,
  value: string,
): ThinkingChoice {
  const { data } = useQuery(runtimeModelsOptions(canDiscoverModels ? runtimeId : null))
  const levels = pickModelEntry(data?.models ?? [], model, provider)?.thinking?.supported_levels ?? []
  return {
    levels,
    allowClear: levels.length === 0 || !thinkingLevelRequiredForProvider(provider),
    isShown: levels.length > 0 || value !== '',
  }
}
