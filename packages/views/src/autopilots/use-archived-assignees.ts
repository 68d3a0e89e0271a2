import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

const nobody: never[] = []

/** The ids of archived agents and squads. The server still reports a next run for their autopilots, but skips it. */
export function useArchivedAssignees(): ReadonlySet<string> {
  const ws = useWorkspaceId()
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  const { data: squads = nobody } = useQuery(squadListOptions(ws))
  return useMemo(
    () => new Set([...agents, ...squads].filter(({ archived_at }) => archived_at).map(({ id }) => id)),
    [agents, squads],
  )
}
