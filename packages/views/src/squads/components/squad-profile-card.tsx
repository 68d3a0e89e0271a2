import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { CardChip } from '../../actors/profile-card/card-chip.tsx'
import { ProfileCard, ProfileCardWithoutActor } from '../../actors/profile-card/profile-card.tsx'
import { MembersList } from './members-list.tsx'

/** Hover card with a squad's description and members. */
export function SquadProfileCard({ squadId }: { squadId: string }) {
  const { t } = useT('squads')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const squads = useQuery(squadListOptions(ws))
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const { data: members = [] } = useQuery(memberListOptions(ws))

  const squad = squads.data?.find(({ id }) => id === squadId)
  if (!squad)
    return <ProfileCardWithoutActor isLoading={squads.isPending} text={t(($) => $.profile_card.unavailable)} />

  const { member_preview: preview = [], archived_at } = squad
  const memberCount = squad.member_count ?? preview.length
  return (
    <ProfileCard
      actor={squad}
      kind="squad"
      badge={archived_at && <CardChip className="flex-none">{t(($) => $.profile_card.archived)}</CardChip>}
      link={archived_at ? undefined : { href: paths.squadDetail(squadId), label: t(($) => $.profile_card.detail_link) }}
      description={squad.description}
    >
      {memberCount > 0 && (
        <MembersList
          preview={preview}
          memberCount={memberCount}
          leaderId={squad.leader_id}
          agents={agents}
          members={members}
        />
      )}
    </ProfileCard>
  )
}
