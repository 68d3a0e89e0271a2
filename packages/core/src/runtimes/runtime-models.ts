import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { runDiscoveryJob } from './discovery-job.ts'
import { runtimeModelsKeys } from './keys.ts'

interface NamedChoice {
  name?: string
  description?: string
}

/** A model that a runtime offers. */
export interface RuntimeModel {
  /** The value that agents store. */
  id: string
  label?: string
  provider?: string
  default?: boolean
  thinking?: { default_level?: string; supported_levels?: { value: string; label?: string; description?: string }[] }
  service_tiers?: ({ id: string } & NamedChoice)[]
  supports_explicit_standard_service_tier?: boolean
}

export interface RuntimeModels {
  models: RuntimeModel[]
  unavailableModels: unknown[]
  /** False if the runtime selects the model itself. */
  supported: boolean
  /** Whether the server returned a cached list. */
  cached: boolean
  cachedAt?: string | null
}

const POLL_INTERVAL_MS = 500
const POLL_TIMEOUT_MS = 60_000

interface ModelRequest {
  /** Makes the runtime list its models again. */
  force?: boolean
  workspaceSlug?: string | null
}

export async function resolveRuntimeModels(
  runtimeId: string,
  { force, workspaceSlug }: ModelRequest = {},
): Promise<RuntimeModels> {
  const here = api.here()
  const answer = await runDiscoveryJob({
    start: () => here.initiateListModels(runtimeId, { force }, workspaceSlug),
    ask: (id) => here.getListModelsResult(runtimeId, id, workspaceSlug),
    intervalMs: POLL_INTERVAL_MS,
    timeoutMs: POLL_TIMEOUT_MS,
    timeoutMessage: 'model discovery timed out',
  })
  if (answer.status !== 'completed')
    throw new Error(answer.error || `model discovery failed (status: ${answer.status})`)
  return {
    models: answer.models,
    unavailableModels: answer.unavailable_models,
    supported: answer.supported,
    cached: answer.cached,
    cachedAt: answer.cached_at,
  }
}

const MINUTE_MS = 60_000
const MODELS_GC_TIME_MS = 30 * MINUTE_MS

/**
 * Agent programs get new models with updates. A list from the server's cache may already be outdated, so it becomes
 * stale sooner.
 */
const staleTimeFor = (models: RuntimeModels | undefined) => (models?.cached ? MINUTE_MS : 10 * MINUTE_MS)

/** The models of a runtime. Use it only for a runtime that is online, because others can't respond. */
export const runtimeModelsOptions = (runtimeId: string | null | undefined, workspaceSlug?: string | null) =>
  queryOptions({
    queryKey: runtimeId ? runtimeModelsKeys.forRuntime(runtimeId) : runtimeModelsKeys.all(),
    queryFn: () => resolveRuntimeModels(runtimeId ?? '', { workspaceSlug }),
    enabled: Boolean(runtimeId),
    staleTime: ({ state }) => staleTimeFor(state.data),
    gcTime: MODELS_GC_TIME_MS,
    retry: false,
  })

/** Makes the runtime list its models again. The query's state shows the progress and result. */
export const refreshRuntimeModels = (client: QueryClient, runtimeId: string, workspaceSlug?: string | null) =>
  client.fetchQuery({
    ...runtimeModelsOptions(runtimeId, workspaceSlug),
    queryFn: () => resolveRuntimeModels(runtimeId, { force: true, workspaceSlug }),
    staleTime: 0,
  })
