import { groupRows } from '../lib/group-rows.ts'
import { deriveRuntimeHealth } from '../runtimes/runtime-health.ts'
import type { Agent } from '../types/agent.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import type { AgentTask } from '../types/task.ts'
import { isQueuedTaskStatus } from './issue-tasks.ts'

export type AgentAvailability = 'online' | 'unstable' | 'offline' | 'archived'
export type AgentWorkload = 'working' | 'queued' | 'idle'

export interface AgentPresenceDetail {
  availability: AgentAvailability
  workload: AgentWorkload
  runningCount: number
  queuedCount: number
  /** How many runs the agent can have at once. */
  capacity: number
}

type PresentAgent = Pick<Agent, 'id' | 'runtime_id' | 'archived_at' | 'max_concurrent_tasks' | 'runtime_availability'>
type PresentRuntime = Pick<AgentRuntime, 'id' | 'status' | 'last_seen_at'>
type PresentTask = Pick<AgentTask, 'agent_id' | 'status'>

export function deriveWorkloadDetail(
  tasks: readonly Pick<AgentTask, 'status'>[],
): Pick<AgentPresenceDetail, 'workload' | 'runningCount' | 'queuedCount'> {
  let runningCount = 0
  let queuedCount = 0
  for (const { status } of tasks) {
    if (status === 'running') runningCount += 1
    else if (isQueuedTaskStatus(status)) queuedCount += 1
  }
  return { workload: runningCount ? 'working' : queuedCount ? 'queued' : 'idle', runningCount, queuedCount }
}

/**
 * Derives an agent's availability from its runtime. A runtime that was lost a moment ago counts as unstable, because
 * its machine may only be switching networks.
 */
export function deriveAgentAvailability(runtime: PresentRuntime, now: number): AgentAvailability {
  const health = deriveRuntimeHealth(runtime, now)
  if (health === 'online') return 'online'
  return health === 'recently_lost' ? 'unstable' : 'offline'
}

/** Returns the availability that the server sends with an agent. Needed if the person can't see the agent's runtime. */
export function runtimeAvailabilityFromAgent({
  runtime_availability: told,
}: Pick<Agent, 'runtime_availability'>): AgentAvailability | undefined {
  return told === 'online' || told === 'unstable' || told === 'offline' ? told : undefined
}

interface AgentPresenceInput {
  agent: PresentAgent
  runtime: PresentRuntime | undefined
  /** The runs of this agent. */
  tasks: readonly PresentTask[]
  now: number
}

export function deriveAgentPresenceDetail({ agent, runtime, tasks, now }: AgentPresenceInput): AgentPresenceDetail {
  const capacity = agent.max_concurrent_tasks ?? 1
  if (agent.archived_at)
    return { availability: 'archived', workload: 'idle', runningCount: 0, queuedCount: 0, capacity }
  const availability = runtime ? deriveAgentAvailability(runtime, now) : runtimeAvailabilityFromAgent(agent)
  return { availability: availability ?? 'offline', ...deriveWorkloadDetail(tasks), capacity }
}

interface PresenceMapInput {
  agents: readonly PresentAgent[]
  runtimes: readonly PresentRuntime[]
  /** The active runs of the whole workspace. */
  snapshot: readonly PresentTask[]
  now: number
}

/** The presence of each agent, by agent id. */
export type PresenceMap = ReadonlyMap<string, AgentPresenceDetail>

export function buildPresenceMap({ agents, runtimes, snapshot, now }: PresenceMapInput): PresenceMap {
  const runtimeOf = new Map(runtimes.map((runtime) => [runtime.id, runtime]))
  const tasksOf = groupRows(snapshot, ({ agent_id }) => agent_id)
  return new Map(
    agents.map((agent) => {
      const runtime = agent.runtime_id ? runtimeOf.get(agent.runtime_id) : undefined
      return [agent.id, deriveAgentPresenceDetail({ agent, runtime, tasks: tasksOf.get(agent.id) ?? [], now })]
    }),
  )
}
