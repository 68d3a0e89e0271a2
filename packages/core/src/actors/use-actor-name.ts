import { useQueryClient } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { agentListOptions } from '../agents/agent-list.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { squadListOptions } from '../squads/squad-list.ts'
import { memberListOptions } from '../workspace/members.ts'
import { actorNamesOf, directoriesOf, type ActorNames, type Directories } from './actor-names.ts'
import { createSharedReading, readingForEachWorkspace } from './shared-reading.ts'

/** The names of a workspace, worked out once for all that show them. */
export const actorNamesReading = readingForEachWorkspace<ActorNames>((client, ws) => {
  const [members, agents, squads] = [memberListOptions(ws), agentListOptions(ws), squadListOptions(ws)]
  let held: Directories | undefined
  return createSharedReading({
    client,
    lists: () => [members, agents, squads],
    derive(before) {
      const next = directoriesOf(
        {
          members: client.getQueryData(members.queryKey),
          agents: client.getQueryData(agents.queryKey),
          squads: client.getQueryData(squads.queryKey),
        },
        held,
      )
      if (before && next === held) return before
      held = next
      return actorNamesOf(next)
    },
  })
})

/** Names, initials and pictures of whoever acts in the current workspace. The answer changes only when one of them does. */
export function useActorName(): ActorNames {
  const { subscribe, getSnapshot } = actorNamesReading(useQueryClient(), useWorkspaceId())
  return useSyncExternalStore(subscribe, getSnapshot)
}
