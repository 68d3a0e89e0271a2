import { buildModelChangeUpdate } from '@quorvel/core/agents/model-capabilities.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

interface ExecutionControlsInput {
  agent: Agent
  runtime: AgentRuntime | undefined
  /** All runtimes in the workspace. */
  runtimes: readonly AgentRuntime[]
  currentUserId: string | null
  /** Saves changes to the agent. Rejects if the server refuses them. */
  update: (changes: Partial<Agent>) => Promise<unknown>
}

/** Returns functions that change an agent's runtime and model. Shared by the properties panel and the settings. */
export function useExecutionControls({ agent, runtime, runtimes, currentUserId, update }: ExecutionControlsInput) {
  const provider = runtime?.provider ?? ''
  const qoderRuntime = provider === QODER_PROVIDER
  const canDiscoverRuntimeModels =
    runtime?.status === 'online' && !qoderRuntime && isRuntimeUsableForUser(runtime, currentUserId)
  const { data, isSuccess } = useQuery(runtimeModelsOptions(canDiscoverRuntimeModels ? agent.runtime_id : null))
  const catalog = isSuccess ? (data.supported ? data.models : []) : undefined
  /**
   * The runtimes to which the agent can be moved. The hosted service isn't included, because an agent of that service
   * can only be selected when an agent is created.
   */
  const runtimeOptions = useMemo(
    () => (qoderRuntime ? runtimes : runtimes.filter((other) => other.provider !== QODER_PROVIDER)),
    [runtimes, qoderRuntime],
  )
  return {
    qoderRuntime,
    canDiscoverRuntimeModels,
    runtimeOptions,
    changeModel: (model: string) =>
      update(
        buildModelChangeUpdate({
          provider,
          model,
          thinkingLevel: agent.thinking_level ?? '',
          serviceTier: agent.service_tier ?? '',
          catalog,
        }),
      ),
    /**
     * Changes the runtime and resets the model and its settings, because they are only valid for the previous runtime.
     */
    changeRuntime: (runtime_id: string) => update({ runtime_id, model: '', thinking_level: '', service_tier: '' }),
  }
}
