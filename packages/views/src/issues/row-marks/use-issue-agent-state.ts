import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { deriveIssueSurfaceActivity } from '@quorvel/core/agents/issue-tasks.ts'
import { createSharedReading, readingForEachWorkspace } from '@quorvel/core/cache/shared-reading.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { hashKey, useQueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import { groupExecutionTasksByActor, type SquadLookup } from '../../runs/activity/execution-units.ts'

export interface IssueAgentState {
  /** False if all of the issue's runs are queued. */
  running: boolean
  agentIds: string[]
  /** The same agents for display, with squads in place of their members. */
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
          // Unchanged states keep their identity, so that only the rows of changed issues rerender.
          return [issueId, held && hashKey([held]) === hashKey([next]) ? held : next]
        }),
      )
    },
  })
})

/**
 * Returns the agents that run or are queued for an issue. Reads the cached task list, so that it is cheap enough for
 * every row.
 */
export function useIssueAgentState(ws: string, issueId: string): IssueAgentState | null {
  const { subscribe, getSnapshot } = statesReading(useQueryClient(), ws)
  return useSyncExternalStore(
    subscribe,
    useCallback(() => getSnapshot().get(issueId) ?? null, [getSnapshot, issueId]),
  )
}
