import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import { refresh } from '../cache/entries.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Squad, SquadMemberPreview } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'

interface NewSquad<Member extends SquadMemberPreview> {
  squad: Parameters<typeof api.createSquad>[0]
  /** All members except the leader, who is added automatically. */
  members: readonly Member[]
}

interface CreatedSquad<Member> {
  squad: Squad
  /** Members that the server has refused. The squad is created without them. */
  refused: { member: Member; error: unknown }[]
}

/** Creates a squad with its members. Rejects only if the squad itself could not be created. */
export function useCreateSquad<Member extends SquadMemberPreview>() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    async mutationFn({ squad: fields, members }: NewSquad<Member>): Promise<CreatedSquad<Member>> {
      const here = api.here()
      const squad = await createListed('createSquad', [fields], () => here.listSquads())
      refresh(client, workspaceKeys.squads(ws))
      if (members.length === 0) return { squad, refused: [] }
      const results = await Promise.allSettled(
        members.map(({ member_type, member_id }) => here.addSquadMember(squad.id, { member_type, member_id })),
      )
      refresh(client, workspaceKeys.squadMembers(ws, squad.id))
      const refused = results.flatMap((result, at) =>
        result.status === 'rejected' ? [{ member: members[at]!, error: result.reason as unknown }] : [],
      )
      return { squad, refused }
    },
  })
}
