/*
 * Combines a workspace's agents with their activity buckets into one map by agent id. The reading
 * is created per workspace and derived from the two cached lists, and the hook hands its current
 * value to React through useSyncExternalStore.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { createSharedReading, readingForEachWorkspace } from '../cache/shared-reading.ts'
import { buildActivityMap, type ActivityMap } from './activity.ts'
import { agentListOptions } from './agent-list.ts'
import { agentActivity30dOptions } from './agent-lists.ts'

export interface WorkspaceActivity {
  byAgent: ActivityMap
  loading: boolean
}

/**
 * One shared object, so that a map without data keeps its identity from one reading to the next.
 */
const none: ActivityMap = new Map()

const activityReading = readingForEachWorkspace<WorkspaceActivity>((client, ws) => {
  const [agentList, bucketList] = [agentListOptions(ws), agentActivity30dOptions(ws)]
  return createSharedReading<WorkspaceActivity>({
    client,
    lists: () => [agentList, bucketList],
    derive() {
      const agents = client.getQueryState(agentList.queryKey)
      const buckets = client.getQueryState(bucketList.queryKey)
      // The map needs the data of both lists. A list that isn't in the cache yet counts as
      // pending, while one that failed ends the loading and leaves the map empty.
      return {
        byAgent: agents?.data && buckets?.data ? buildActivityMap(agents.data, buckets.data, Date.now()) : none,
        loading: [agents, buckets].some((list) => (list?.status ?? 'pending') === 'pending'),
      }
    },
  })
})

/** Each agent's runs of the last 30 days. All rows share one request. */
export function useWorkspaceActivityMap(ws: string): WorkspaceActivity {
  const { subscribe, getSnapshot } = activityReading(useQueryClient(), ws)
  return useSyncExternalStore(subscribe, getSnapshot)
}
