import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { buildActivityMap, type ActivityMap } from './activity.ts'
import { agentListOptions } from './agent-list.ts'
import { agentActivity30dOptions } from './agent-lists.ts'

const none: ActivityMap = new Map()

/** What each agent ran over the last 30 days. One request serves every row. */
export function useWorkspaceActivityMap(ws: string): { byAgent: ActivityMap; loading: boolean } {
  const agents = useQuery(agentListOptions(ws))
  const buckets = useQuery(agentActivity30dOptions(ws))
  const byAgent = useMemo(
    () => (agents.data && buckets.data ? buildActivityMap(agents.data, buckets.data, Date.now()) : none),
    [agents.data, buckets.data],
  )
  return { byAgent, loading: agents.isPending || buckets.isPending }
}
