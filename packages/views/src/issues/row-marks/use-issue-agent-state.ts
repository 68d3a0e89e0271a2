import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { deriveIssueSurfaceActivity } from '@quorvel/core/agents/issue-tasks.ts'
import { createSharedReading, readingForEachWorkspace } from '@quorvel/core/cache/shared-reading.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { hashKey, useQueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import { groupExecutionTasksByActor, type SquadLookup } from '../../runs/activity/execution-units.ts'

export interface IssueAgentState {
  /** False while all of them only wait. */
  running: boolean
  agentIds: string[]
  /** Agents, and squads in place of their members. */
  actors: { type: 'agent' | 'squad'; id: string }[]
}

type AgentStates = ReadonlyMap<string, IssueAgentState>

function agentStateOf(tasks: readonly AgentTask[], running: boolean, knownSquadIds: SquadLookup): IssueAgentState {
  const units = groupExecutionTasksByActor(tasks, knownSquadIds)
  return {
    running,
    agentIds: [...new Set(tasks.map(({ agent_id }) => agent_id))],
    actors: units.map(({ type, id }) => ({ type, id })),
  }
}

const statesReading = readingForEachWorkspace<AgentStates>((client, ws) => {
  const [taskList, squadList] = [agentTaskSnapshotOptions(ws), squadListOptions(ws)]
  return createSharedReading({
    client,
    lists: () => [taskList, squadList],
    derive(before) {
      const squads = client.getQueryData(squadList.queryKey)
      const knownSquadIds = squads && new Set(squads.map(({ id }) => id))
      const { activityByIssueId } = deriveIssueSurfaceActivity(client.getQueryData(taskList.queryKey) ?? [])
      return new Map(
        [...activityByIssueId].map(([issueId, { isWorking, runningTasks, queuedTasks }]) => {
          const next = agentStateOf(isWorking ? runningTasks : queuedTasks, isWorking, knownSquadIds)
          const held = before?.get(issueId)
          // An unchanged state keeps its identity, so that only the rows of other issues rerender.
          return [issueId, held && hashKey([held]) === hashKey([next]) ? held : next]
        }),
      )
    },
  })
})

/** Who runs or waits on one issue. For rows: it costs no query of its own. */
export function useIssueAgentState(ws: string, issueId: string): IssueAgentState | null {
  const { subscribe, getSnapshot } = statesReading(useQueryClient(), ws)
  return useSyncExternalStore(
    subscribe,
    useCallback(() => getSnapshot().get(issueId) ?? null, [getSnapshot, issueId]),
  )
}
