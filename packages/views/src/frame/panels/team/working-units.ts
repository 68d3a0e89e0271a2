import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'

export interface WorkingUnits {
  squads: { squad: Squad; tasks: AgentTask[] }[]
  /** Working agents that have a run outside a squad. Agents that only work for a squad are omitted. */
  agents: { agent: Agent; task: AgentTask | undefined }[]
}

/** Groups the current runs by squad and agent. `working` contains all agents that are working. */
export function findWorkingUnits(
  snapshot: readonly AgentTask[],
  squads: readonly Squad[],
  working: readonly Agent[],
): WorkingUnits {
  const live = new Map(squads.filter(({ archived_at }) => !archived_at).map((squad) => [squad.id, squad]))
  const running = snapshot.filter(({ status }) => status === 'running')
  const squadOf = ({ squad_id }: AgentTask) => live.get(squad_id?.trim() ?? '')
  // The squads are in the order of their first run in the snapshot.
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
