import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import type { QueryClient } from '@tanstack/react-query'
import { canAssignAgent } from '../../../issues/pickers/can-assign-agent.ts'

/** Returns the people and agents of the current workspace from the cache, and which agents the user may start. */
export function readWorkspacePeople(cache: QueryClient) {
  const ws = getCurrentWsId()
  if (!ws) return undefined
  const userId = useAuthStore.getState().user?.id
  const members = cache.getQueryData<Member[]>(workspaceKeys.members(ws)) ?? []
  const agents = cache.getQueryData<Agent[]>(workspaceKeys.agents(ws)) ?? []
  const squads = cache.getQueryData<Squad[]>(workspaceKeys.squads(ws)) ?? []
  const role = members.find(({ user_id }) => user_id === userId)?.role
  return {
    ws,
    members,
    squads: squads.filter(({ archived_at }) => !archived_at),
    agents: agents.filter(({ archived_at }) => !archived_at),
    isGuest: role === 'guest',
    canStart: (agent: Agent) => canAssignAgent(agent, userId, role),
  }
}
