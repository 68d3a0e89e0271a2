import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'

export interface WorkingUnits {
  squads: { squad: Squad; tasks: AgentTask[] }[]
  /** Agents that also, or only, work for themselves. */
  agents: { agent: Agent; task: AgentTask | undefined }[]
}

/** Who is at work now. A squad's runs are listed under the squad. `working` are the agents at work. */
export function findWorkingUnits(
  snapshot: readonly AgentTask[],
  squads: readonly Squad[],
  working: readonly Agent[],
): WorkingUnits {
  const live = new Map(squads.filter(({ archived_at }) => !archived_at).map((squad) => [squad.id, squad]))
  const running = snapshot.filter(({ status }) => status === 'running')
  const squadOf = ({ squad_id }: AgentTask) => live.get(squad_id?.trim() ?? '')
  // In the order in which the snapshot names them first.
  const atWork = new Set(running.map(squadOf).filter((squad) => squad !== undefined))
  return {
    squads: [...atWork].map((squad) => ({ squad, tasks: running.filter((task) => squadOf(task) === squad) })),
    agents: working.flatMap((agent) => {
      const own = running.filter(({ agent_id }) => agent_id === agent.id)
      const standalone = own.find((task) => !squadOf(task))
      return standalone || own.length === 0 ? { agent, task: standalone } : []
    }),
  }
}
