import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import { agentListOptions } from '../agents/agent-list.ts'
import { isAdminRole } from '../agents/permissions.ts'
import type { Agent } from '../types/agent.ts'
import type { Issue } from '../types/issue.ts'
import type { MemberRole } from '../types/workspace.ts'
import { useCurrentMember } from '../workspace/members.ts'

type CreatedIssue = Pick<Issue, 'creator_type' | 'creator_id'>

/** Members can delete issues that they or their own agents have created. */
export function canDeleteIssue(
  { creator_type, creator_id }: CreatedIssue,
  userId: string | null,
  role: MemberRole | null,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
): boolean {
  if (!userId || !role || role === 'guest') return false
  if (isAdminRole(role)) return true
  if (creator_type === 'member') return creator_id === userId
  return creator_type === 'agent' && agents.some(({ id, owner_id }) => id === creator_id && owner_id === userId)
}

export interface IssueDeletionRights {
  canDelete: (issue: CreatedIssue) => boolean
  /** Whether menus show the item for deletion. It is disabled if `canDelete` returns false for the issue. */
  offersDelete: boolean
}

const noAgents: Agent[] = []

export function useIssueDeletion(ws: string): IssueDeletionRights {
  const { userId, role } = useCurrentMember(ws)
  const { data: agents = noAgents } = useQuery(agentListOptions(role === 'member' ? ws : ''))
  const canDelete = useCallback(
    (issue: CreatedIssue) => canDeleteIssue(issue, userId, role, agents),
    [userId, role, agents],
  )
  return { canDelete, offersDelete: role !== 'guest' }
}
