import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

/** The data that the dialogs for skills need. */
export interface SkillActionsContext {
  wsId: string
  agents: readonly Agent[]
  currentUserId: string | null
  /** Whether the user is an owner or admin of the workspace. */
  isAdmin: boolean
}

const none: never[] = []

/** Loads the agents, members and runtimes that are shown next to skills. A list that can't be loaded counts as empty. */
export function useSkillSurroundings() {
  const wsId = useWorkspaceId()
  const { userId, role, isLoading: isRoleLoading } = useCurrentMember(wsId)
  const agentList = useQuery(agentListOptions(wsId))
  const memberList = useQuery(memberListOptions(wsId))
  const runtimeList = useQuery(runtimeListOptions(wsId))
  const agents: readonly Agent[] = agentList.data ?? none
  const members: readonly Member[] = memberList.data ?? none
  const runtimes: readonly AgentRuntime[] = runtimeList.data ?? none
  const context = useMemo(
    (): SkillActionsContext => ({ wsId, agents, currentUserId: userId, isAdmin: isAdminRole(role) }),
    [wsId, agents, userId, role],
  )
  const hasFailed = [agentList, memberList, runtimeList].some(({ isError }) => isError)
  return { wsId, userId, role, isRoleLoading, agents, members, runtimes, context, hasFailed }
}
