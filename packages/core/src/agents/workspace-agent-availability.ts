import { useQuery } from '@tanstack/react-query'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { useCurrentMember } from '../workspace/members.ts'
import { agentListOptions } from './agent-list.ts'
import { canAssignAgentToIssue } from './permissions.ts'

/** Whether the signed-in person can start any agent of the current workspace. */
export function useWorkspaceAgentAvailability(): 'loading' | 'available' | 'none' {
  const ws = useWorkspaceId()
  const { userId, role, isLoading } = useCurrentMember(ws)
  const agents = useQuery(agentListOptions(ws))
  // Access can't be judged before the person's role is known.
  if (userId !== null && (isLoading || agents.isPending)) return 'loading'
  const isOpen = agents.data?.some(
    (agent) => !agent.archived_at && canAssignAgentToIssue(agent, { userId, role }).allowed,
  )
  return isOpen ? 'available' : 'none'
}
