import { queryOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { squadMemberStatusKeys } from '../agents/squad-member-status.ts'
import { api } from '../api/client.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Squad, SquadMember } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'

const enabled = (ws: string, squadId: string) => ws !== '' && squadId !== ''

/** One squad with its members. */
export const squadDetailOptions = (ws: string, squadId: string) =>
  queryOptions({
    queryKey: workspaceKeys.squad(ws, squadId),
    queryFn: () => api.getSquad(squadId),
    enabled: enabled(ws, squadId),
  })

/** The members' current work. Refetched on events for runs. */
export const squadMemberStatusOptions = (ws: string, squadId: string) =>
  queryOptions({
    queryKey: squadMemberStatusKeys.of(ws, squadId),
    queryFn: () => api.listSquadMemberStatuses(squadId),
    enabled: enabled(ws, squadId),
  })

/** The instructions about the squad for each of its agents. Refetched when the squad changes. */
export const squadBriefsOptions = (ws: string, squadId: string) =>
  queryOptions({
    queryKey: [...workspaceKeys.squad(ws, squadId), 'briefs'] as const,
    queryFn: () => api.listSquadBriefs(squadId),
    enabled: enabled(ws, squadId),
  })

const RECENT_ISSUES = 8

/** The squad's recent issues. Refetched together with the members' status. */
export const squadRecentWorkOptions = (ws: string, squadId: string) =>
  queryOptions({
    queryKey: squadMemberStatusKeys.recentWork(ws, squadId),
    queryFn: async () => {
      const { issues } = await api.listIssues({
        workspace_id: ws,
        assignee_filters: [{ type: 'squad', id: squadId }],
        sort_by: 'updated_at',
        sort_direction: 'desc',
        limit: RECENT_ISSUES,
      })
      return issues
    },
    enabled: enabled(ws, squadId),
    staleTime: 30_000,
    refetchOnWindowFocus: true,
  })

/** Writes a squad from a server response into the cache. */
function receiveSquad(client: QueryClient, ws: string, squad: Squad): void {
  writeEntry<Squad>(client, workspaceKeys.squad(ws, squad.id), squad)
  writeEntry<Squad[]>(client, workspaceKeys.squads(ws), (held) =>
    held?.map((other) => (other.id === squad.id ? squad : other)),
  )
}

export function useUpdateSquad(squadId: string) {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (changes: Parameters<typeof api.updateSquad>[1]) => api.updateSquad(squadId, changes),
    onSuccess: (squad) => {
      receiveSquad(client, ws, squad)
      // The instructions for agents are generated from the squad's record.
      refresh(client, workspaceKeys.squads(ws))
    },
  })
}

/** Adds a member, or changes a member's role. */
export const useSetSquadMember = (squadId: string) =>
  useSquadsMutation(({ member_type, member_id, role = '' }: SquadMember) =>
    api.addSquadMember(squadId, { member_type, member_id, role }),
  )

export const useRemoveSquadMember = (squadId: string) =>
  useSquadsMutation((memberId: string) => api.removeSquadMember(squadId, memberId))

export const useArchiveSquad = () => useSquadsMutation((squadId: string) => api.deleteSquad(squadId))

const useSquadsMutation = <Variables, Answer>(call: (variables: Variables) => Promise<Answer>) =>
  useRefreshingMutation(call, [workspaceKeys.squads(useWorkspaceId())])
