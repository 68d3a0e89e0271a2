/*
 * Joins the workspace's agents, squads, members, runtimes and presence into one directory for the
 * palette to search. The lists are separate queries that one memo combines: runtimes give agents
 * their labels, presence gives their availability, and the finished agent entries then decide
 * which squads are assignable. A list that hasn't loaded counts as empty, so callers get a usable
 * directory from the first render.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { canAssignAgentToIssue, isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

export interface AgentEntry {
  agent: Agent
  /**
   * False for an agent without a bound runtime, which is still listed but can't be assignable.
   */
  runtimeBound: boolean
  /** Whether the user may assign work to the agent. */
  assignable: boolean
  /**
   * Undefined when the presence map has no record of the agent.
   */
  availability: AgentAvailability | undefined
  /**
   * Undefined when the agent has no runtime id, or when its runtime isn't in the loaded list.
   */
  runtimeLabel: string | undefined
}
export interface SquadEntry {
  squad: Squad
  assignable: boolean
}
export interface ActorDirectory {
  agents: readonly AgentEntry[]
  squads: readonly SquadEntry[]
  members: readonly Member[]
}

/**
 * Shared constants give missing data the same identity on each render, so that it doesn't make the
 * memo below run again.
 */
const none: readonly never[] = []
const nobody: ActorDirectory = { agents: none, squads: none, members: none }

/**
 * Returns the agents, squads and members that the palette can find, and whether the user may assign work to them.
 * There are none for guests, who can't open their pages.
 */
export function useActorDirectory(enabled: boolean): ActorDirectory {
  const ws = useWorkspaceId()
  const isRead = enabled && ws !== ''
  const { userId, role } = useCurrentMember(ws)
  const { data: agents = none } = useQuery({ ...agentListOptions(ws), enabled: isRead })
  const { data: squads = none } = useQuery({ ...squadListOptions(ws), enabled: isRead })
  const { data: members = none } = useQuery({ ...memberListOptions(ws), enabled: isRead })
  const { data: runtimes = none } = useQuery({ ...runtimeListOptions(ws), enabled: isRead })
  const { byAgent } = useWorkspacePresenceMap(enabled ? ws : '')
  return useMemo(() => {
    if (role === 'guest') return nobody
    const labels = new Map(runtimes.map((runtime) => [runtime.id, runtimeDisplayLabel(runtime)]))
    const entries = agents
      .filter(({ archived_at }) => !archived_at)
      .map((agent): AgentEntry => {
        const runtimeBound = isAgentRuntimeBound(agent)
        return {
          agent,
          runtimeBound,
          assignable: runtimeBound && canAssignAgentToIssue(agent, { userId, role }).allowed,
          availability: byAgent.get(agent.id)?.availability,
          runtimeLabel: agent.runtime_id ? labels.get(agent.runtime_id) : undefined,
        }
      })
    // A squad is as assignable as its leader. If agent a1 is assignable and a2 isn't, a squad led
    // by a2 is listed but can't get work. Archived agents were dropped above, so a squad with an
    // archived leader isn't assignable either.
    const assignable = new Set(entries.filter((entry) => entry.assignable).map(({ agent }) => agent.id))
    return {
      agents: entries,
      squads: squads
        .filter(({ archived_at }) => !archived_at)
        .map((squad) => ({ squad, assignable: assignable.has(squad.leader_id) })),
      members,
    }
  }, [agents, squads, members, runtimes, byAgent, userId, role])
}
