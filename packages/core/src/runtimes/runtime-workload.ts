import type { Agent } from '../types/agent.ts'
import type { AgentTask } from '../types/task.ts'

export interface RuntimeWorkload {
  /** Agents bound to the runtime, without archived ones. */
  agentIds: string[]
  runningCount: number
  queuedCount: number
}

/** The workload of runtimes that have no entry in the index. */
export const EMPTY_RUNTIME_WORKLOAD: RuntimeWorkload = { agentIds: [], runningCount: 0, queuedCount: 0 }

/**
 * Agents and task counts by runtime id. A task counts for the runtime its agent is bound to now, not the one it started
 * on.
 */
export function buildWorkloadIndex(
  agents: readonly Agent[],
  tasks: readonly Pick<AgentTask, 'agent_id' | 'status'>[],
): Map<string, RuntimeWorkload> {
  const byRuntime = new Map<string, RuntimeWorkload>()
  const byAgent = new Map<string, RuntimeWorkload>()
  for (const { id, runtime_id, archived_at } of agents) {
    if (!runtime_id || archived_at) continue
    const workload = byRuntime.get(runtime_id) ?? { agentIds: [], runningCount: 0, queuedCount: 0 }
    workload.agentIds.push(id)
    byRuntime.set(runtime_id, workload)
    byAgent.set(id, workload)
  }
  for (const { agent_id, status } of tasks) {
    const workload = byAgent.get(agent_id)
    if (!workload) continue
    if (status === 'running') workload.runningCount += 1
    else if (status === 'queued' || status === 'dispatched') workload.queuedCount += 1
  }
  return byRuntime
}
