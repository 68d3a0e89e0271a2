import type { AgentTask, WorkingAgent } from '@quorvel/core/types/task.ts'

/** A working agent or squad. All runs of a squad belong to one unit: the leader's and the ones that it delegates. */
interface UnitId {
  type: 'agent' | 'squad'
  id: string
}

export interface ExecutionUnit extends UnitId {
  tasks: AgentTask[]
  runningCount: number
  /** The number of active runs that haven't started yet. */
  queuedCount: number
  agentIds: string[]
}

/** A unit with the server's counts for a scope of issues. */
export interface WorkingExecutionUnit extends UnitId {
  runningTaskCount: number
  /** The ids of the working members, if the unit is a squad. */
  memberAgentIds: string[]
}

/** Tells whether a squad still exists. Undefined means that all squads do. */
export type SquadLookup = ReadonlySet<string> | ((squadId: string) => boolean) | undefined

export function resolvesToKnownSquad(lookup: SquadLookup, squadId: string): boolean {
  if (lookup === undefined) return true
  return typeof lookup === 'function' ? lookup(squadId) : lookup.has(squadId)
}

/** The squad that a run belongs to, unless it has been deleted. */
function squadOf({ squad_id }: AgentTask, lookup: SquadLookup): string | undefined {
  const id = squad_id?.trim()
  return id && resolvesToKnownSquad(lookup, id) ? id : undefined
}

/** Creates units on demand, and lists them in order of creation. */
function createUnits<Unit extends UnitId>(create: (unit: UnitId) => Unit) {
  const units = new Map<string, Unit>()
  return {
    get(type: UnitId['type'], id: string): Unit {
      const key = `${type}:${id}`
      let unit = units.get(key)
      if (!unit) {
        unit = create({ type, id })
        units.set(key, unit)
      }
      return unit
    },
    list: () => [...units.values()],
  }
}

const addOnce = (ids: string[], id: string) => {
  if (id && !ids.includes(id)) ids.push(id)
}

/** Groups runs by the agent or squad that does them. */
export function groupExecutionTasksByActor(tasks: readonly AgentTask[], knownSquadIds?: SquadLookup): ExecutionUnit[] {
  const units = createUnits<ExecutionUnit>((unit) => ({
    ...unit,
    tasks: [],
    runningCount: 0,
    queuedCount: 0,
    agentIds: [],
  }))
  for (const task of tasks) {
    const squad = squadOf(task, knownSquadIds)
    if (!squad && !task.agent_id) continue
    const unit = squad ? units.get('squad', squad) : units.get('agent', task.agent_id)
    unit.tasks.push(task)
    if (task.status === 'running') unit.runningCount += 1
    else unit.queuedCount += 1
    addOnce(unit.agentIds, task.agent_id)
  }
  return units.list()
}

/** Counts an agent's running runs for each squad, and those without a squad. */
function splitBySquad(tasks: readonly AgentTask[], lookup: SquadLookup) {
  const bySquad = new Map<string, number>()
  let standalone = 0
  for (const task of tasks) {
    const squad = squadOf(task, lookup)
    if (squad) bySquad.set(squad, (bySquad.get(squad) ?? 0) + 1)
    else standalone += 1
  }
  return { bySquad: [...bySquad], standalone }
}

/**
 * Groups the server's list of working agents into units. The counts come from the server, because only it knows the scope. The runs of the
 * workspace only decide how to split a count between an agent and its squads.
 */
export function collapseWorkingAgentsWithSnapshot(
  agents: readonly WorkingAgent[],
  snapshot: readonly AgentTask[],
  knownSquadIds?: SquadLookup,
): WorkingExecutionUnit[] {
  if (agents.length === 0) return []
  const running = new Map<string, AgentTask[]>()
  for (const task of snapshot) {
    if (task.status !== 'running') continue
    const own = running.get(task.agent_id)
    if (own) own.push(task)
    else running.set(task.agent_id, [task])
  }
  const units = createUnits<WorkingExecutionUnit>((unit) => ({ ...unit, runningTaskCount: 0, memberAgentIds: [] }))
  for (const { id, running_task_count: count } of agents) {
    const { bySquad, standalone } = splitBySquad(running.get(id) ?? [], knownSquadIds)
    const addToSquad = (squadId: string, part: number) => {
      const unit = units.get('squad', squadId)
      unit.runningTaskCount += part
      addOnce(unit.memberAgentIds, id)
    }
    const [first] = bySquad
    if (!first) {
      units.get('agent', id).runningTaskCount += count
      continue
    }
    let rest = count
    for (const [squadId, own] of bySquad) {
      if (rest <= 0) break
      const part = Math.min(own, rest)
      addToSquad(squadId, part)
      rest -= part
    }
    if (rest <= 0) continue
    if (standalone > 0) units.get('agent', id).runningTaskCount += rest
    else addToSquad(first[0], rest)
  }
  return units.list()
}
