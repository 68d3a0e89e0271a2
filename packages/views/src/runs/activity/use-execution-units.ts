import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask, WorkingAgent } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import { collapseWorkingAgentsWithSnapshot, type WorkingExecutionUnit } from './execution-units.ts'

/** Tells whether a squad still exists. True for all squads until their list has loaded. */
export function useIsKnownSquad(): (squadId: string) => boolean {
  const { hasActor } = useActorName()
  return useCallback((id) => hasActor('squad', id) !== false, [hasActor])
}

const noTasks: AgentTask[] = []

/** Undefined until the server has answered. An empty list means that no agent is working. */
export function useWorkingExecutionUnits(
  agents: readonly WorkingAgent[] | undefined,
): WorkingExecutionUnit[] | undefined {
  const ws = useWorkspaceId()
  const isKnownSquad = useIsKnownSquad()
  const needsRuns = agents !== undefined && agents.length > 0
  const { data: snapshot = noTasks } = useQuery(agentTaskSnapshotOptions(needsRuns ? ws : ''))
  return useMemo(
    () => agents && collapseWorkingAgentsWithSnapshot(agents, snapshot, isKnownSquad),
    [agents, snapshot, isKnownSquad],
  )
}
