import { refreshRuntimeModels, runtimeModelsOptions, type RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'

export interface ModelSource {
  runtimeId: string | null | undefined
  /** Also false if the viewer may not use the runtime. Models are only requested from an online runtime. */
  runtimeOnline: boolean
  /** The workspace of the runtime. Only needed if it isn't the window's current one. */
  workspaceSlug?: string | null | undefined
}

export interface ModelCatalog {
  models: readonly RuntimeModel[]
  unavailableModels: readonly unknown[]
  /** False if the runtime chooses its model itself. */
  isSupported: boolean
  /** True during the first request for the models. */
  isDiscovering: boolean
  isFetching: boolean
  error: Error | null
  /** Requests the models again. Undefined if the runtime is offline. */
  refresh: (() => void) | undefined
}

const none: never[] = []

/** Returns the models of a runtime. All pickers for the same runtime share one request. */
export function useModelCatalog({ runtimeId, runtimeOnline, workspaceSlug }: ModelSource): ModelCatalog {
  const client = useQueryClient()
  const asked = runtimeOnline ? runtimeId : null
  const query = useQuery(runtimeModelsOptions(asked, workspaceSlug))
  return {
    models: query.data?.models ?? none,
    unavailableModels: query.data?.unavailableModels ?? none,
    isSupported: query.data?.supported ?? true,
    isDiscovering: query.isLoading,
    isFetching: query.isFetching,
    error: query.error,
    refresh: asked
      ? () => {
          // The error can be ignored here, because the query stores it and the list shows it.
          refreshRuntimeModels(client, asked, workspaceSlug).catch(() => {})
        }
      : undefined,
  }
}

const labelOf = ({ id, label }: RuntimeModel) => label || id

export function filterModels(models: readonly RuntimeModel[], search: string): readonly RuntimeModel[] {
  const wanted = search.trim().toLowerCase()
  if (!wanted) return models
  return models.filter((model) => [model.id, labelOf(model)].some((text) => text.toLowerCase().includes(wanted)))
}

/** Returns the search text as the id of a custom model, unless it equals a listed model. */
export function customModelId(models: readonly RuntimeModel[], search: string): string | undefined {
  const typed = search.trim()
  return typed && !models.some((model) => model.id === typed || labelOf(model) === typed) ? typed : undefined
}

/** Groups models by provider, in the order in which the providers first appear. */
export const groupByProvider = (models: readonly RuntimeModel[]): Map<string, RuntimeModel[]> =>
  Map.groupBy(models, ({ provider = '' }) => provider)

/** Returns the display name of a model. Undefined if the runtime doesn't list its id. */
export const modelLabel = (models: readonly RuntimeModel[], id: string): string | undefined =>
  models.find((model) => model.id === id)?.label
