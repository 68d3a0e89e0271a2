import { refreshRuntimeModels, runtimeModelsOptions, type RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'

export interface ModelSource {
  runtimeId: string | null | undefined
  /** False also if the viewer may not use the runtime. An offline runtime isn't asked. */
  runtimeOnline: boolean
  /** For a workspace that the window doesn't show. */
  workspaceSlug?: string | null | undefined
}

export interface ModelCatalog {
  models: readonly RuntimeModel[]
  unavailableModels: readonly unknown[]
  /** False if the runtime chooses its model itself. */
  isSupported: boolean
  /** The first request is under way. */
  isDiscovering: boolean
  isFetching: boolean
  error: Error | null
  /** Missing while the runtime can't be asked. */
  refresh: (() => void) | undefined
}

const none: never[] = []

/** The models that a runtime offers. All choosers of one runtime share one request. */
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
          // The entry holds the failure, which the list shows.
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

/** The typed text, if it names none of the models. */
export function customModelId(models: readonly RuntimeModel[], search: string): string | undefined {
  const typed = search.trim()
  return typed && !models.some((model) => model.id === typed || labelOf(model) === typed) ? typed : undefined
}

/** Providers in the order in which they first appear. */
export const groupByProvider = (models: readonly RuntimeModel[]): Map<string, RuntimeModel[]> =>
  Map.groupBy(models, ({ provider = '' }) => provider)

/** What the second line of a chosen model says. Nothing for an id that the runtime doesn't list. */
export const modelLabel = (models: readonly RuntimeModel[], id: string): string | undefined =>
  models.find((model) => model.id === id)?.label
