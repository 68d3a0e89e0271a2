import { useQueryClient, type QueryState } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import { shallow } from 'zustand/shallow'
import { createSharedReading, readingForEachWorkspace } from '../cache/shared-reading.ts'
import { runtimeListOptions } from '../runtimes/runtime-list.ts'
import { agentListOptions } from './agent-list.ts'
import { agentTaskSnapshotOptions } from './agent-lists.ts'
import { subscribeToPresenceTick } from './presence-tick.ts'
import { buildPresenceMap, type AgentPresenceDetail, type PresenceMap } from './presence.ts'

export interface WorkspacePresence {
  byAgent: PresenceMap
  loading: boolean
}

/** The presence of an agent that isn't in the list, such as one that the person can no longer see. */
const MISSING_AGENT_DETAIL: AgentPresenceDetail = {
  availability: 'offline',
  workload: 'idle',
  runningCount: 0,
  queuedCount: 0,
  capacity: 0,
}

const notLoaded: WorkspacePresence = { byAgent: new Map(), loading: true }

/** Keeps the objects of agents whose presence hasn't changed, so that their components don't rerender. */
function keepUnchanged(before: PresenceMap, next: PresenceMap): PresenceMap {
  let hasChanged = before.size !== next.size
  const kept = new Map<string, AgentPresenceDetail>()
  for (const [id, detail] of next) {
    const held = before.get(id)
    const isKept = held !== undefined && shallow(held, detail)
    hasChanged ||= !isKept
    kept.set(id, isKept ? held : detail)
  }
  return hasChanged ? kept : before
}

/** The list's data, or an empty list if loading it failed. Undefined while it is loading. */
function entriesOf<Entry>(list: QueryState<Entry[]> | undefined): Entry[] | undefined {
  return list?.data ?? (list?.status === 'error' ? [] : undefined)
}

const presenceReading = readingForEachWorkspace<WorkspacePresence>((client, ws) => {
  const lists = { agents: agentListOptions(ws), runtimes: runtimeListOptions(ws), tasks: agentTaskSnapshotOptions(ws) }
  return createSharedReading<WorkspacePresence>({
    client,
    lists: () => Object.values(lists),
    follow: subscribeToPresenceTick,
    derive(before = notLoaded) {
      const agents = entriesOf(client.getQueryState(lists.agents.queryKey))
      const runtimes = entriesOf(client.getQueryState(lists.runtimes.queryKey))
      const snapshot = entriesOf(client.getQueryState(lists.tasks.queryKey))
      // Guests can't load the runtimes, and each further attempt must not hide the presence that is shown.
      if (!agents || !runtimes || !snapshot) return before
      const byAgent = keepUnchanged(before.byAgent, buildPresenceMap({ agents, runtimes, snapshot, now: Date.now() }))
      return byAgent === before.byAgent && !before.loading ? before : { byAgent, loading: false }
    },
  })
})

/** Returns the presence of all agents. Use it in lists, which look up each row in the map. */
export function useWorkspacePresenceMap(ws: string): WorkspacePresence {
  const { subscribe, getSnapshot } = presenceReading(useQueryClient(), ws)
  return useSyncExternalStore(subscribe, getSnapshot)
}

/**
 * Returns the presence of one agent, for a single dot or card. Adds no query observer, and rerenders only when this
 * agent's presence changes.
 */
export function useAgentPresenceDetail(
  ws: string | null | undefined,
  agentId: string | null | undefined,
): AgentPresenceDetail | 'loading' {
  const { subscribe, getSnapshot } = presenceReading(useQueryClient(), ws ?? '')
  const read = useCallback(() => {
    const { byAgent, loading } = getSnapshot()
    if (loading || !agentId) return 'loading'
    return byAgent.get(agentId) ?? MISSING_AGENT_DETAIL
  }, [getSnapshot, agentId])
  return useSyncExternalStore(subscribe, read)
}
