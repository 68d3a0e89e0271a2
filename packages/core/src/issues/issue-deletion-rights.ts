/*
 * Tells components whether the current member may delete an issue. The hook collects the member's
 * id, role and the loaded agents, and `canDeleteWorkOf` makes the decision from these and the
 * issue's creator.
 */
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import { agentListOptions } from '../agents/agent-list.ts'
import { canDeleteWorkOf, type Deleter } from '../agents/permissions.ts'
import type { Agent } from '../types/agent.ts'
import type { Issue } from '../types/issue.ts'
import { useCurrentMember } from '../workspace/members.ts'

type CreatedIssue = Pick<Issue, 'creator_type' | 'creator_id'>

export const canDeleteIssue = ({ creator_type, creator_id }: CreatedIssue, ...deleter: Deleter): boolean =>
  canDeleteWorkOf({ type: creator_type, id: creator_id }, ...deleter)

export interface IssueDeletionRights {
  canDelete: (issue: CreatedIssue) => boolean
  /** Whether menus show the item for deletion. It is disabled if `canDelete` returns false for the issue. */
  offersDelete: boolean
}

/**
 * Shared by all renders, so that `agents` keeps its identity while there is no data. A new array
 * each time would also renew `canDelete` on each render.
 */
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
