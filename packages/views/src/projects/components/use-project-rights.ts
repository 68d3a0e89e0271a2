/*
 * Combines the workspace's agents and pins with the member's role, so that a list can look up each
 * project without queries of its own.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { pinListOptions } from '@quorvel/core/pins/pin-data.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { canDeleteProject } from '@quorvel/core/projects/project-rules.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'

/**
 * One shared array, because a new `[]` in each render would give `mayDelete` a new identity until
 * the agents have loaded.
 */
const noAgents: Agent[] = []

/**
 * Returns which projects the signed-in person has pinned and may delete. Call it once for a list, not for each project.
 */
export function useProjectRights() {
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: agents = noAgents } = useQuery(agentListOptions(ws))
  const { data: pins } = useQuery(pinListOptions(ws, userId ?? ''))
  // Empty until the pins have loaded. Pins of other item types are dropped, because `flatMap`
  // flattens their empty array to nothing.
  const pinnedIds: ReadonlySet<string> = useMemo(
    () => new Set(pins?.flatMap(({ item_type, item_id }) => (item_type === 'project' ? item_id : []))),
    [pins],
  )
  const mayDelete = useCallback(
    (project: Project) => canDeleteProject(project, userId, role, agents),
    [userId, role, agents],
  )
  return { userId, pinnedIds, mayDelete, isGuest: role === 'guest' }
}
