import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'

type Assigned = Pick<Issue, 'status' | 'assignee_type' | 'assignee_id'>

/** Whether the assigned agent, or the leader of the assigned squad, can run. True while that is still loading. */
function useCanRun({ assignee_type: type, assignee_id: id }: Assigned): boolean {
  const ws = useWorkspaceId()
  const isRun = type === 'agent' || type === 'squad'
  const { data: agents } = useQuery({ ...agentListOptions(ws), enabled: ws !== '' && isRun })
  const { data: squads } = useQuery({ ...squadListOptions(ws), enabled: ws !== '' && type === 'squad' })
  if (!isRun || !agents || (type === 'squad' && !squads)) return true
  const runnerId = type === 'agent' ? id : squads?.find((squad) => squad.id === id)?.leader_id
  const runner = agents.find((agent) => agent.id === runnerId)
  return Boolean(runner?.runtime_id && !runner.archived_at)
}

/** Returns a sentence that says what happens to the issue when nothing blocks it any more. */
export function useAfterBlockers(issue: Assigned): string {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const canRun = useCanRun(issue)
  const { status, assignee_type: type, assignee_id: id } = issue
  if (status === 'backlog') return t(($) => $.waiting.hint_backlog)
  if (!type || !id) return t(($) => $.waiting.marker_unassigned)
  const name = getActorName(type, id)
  if (type === 'member') return t(($) => $.waiting.marker_notify, { name })
  return canRun ? t(($) => $.waiting.marker_auto_start, { name }) : t(($) => $.waiting.marker_unavailable, { name })
}
