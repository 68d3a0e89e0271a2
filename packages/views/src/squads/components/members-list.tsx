import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent, SquadMemberPreview } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { CardChip } from '../../actors/profile-card/card-chip.tsx'
import { CardActorLink, CardSection } from '../../actors/profile-card/card-section.tsx'

const SHOWN = 3

interface MembersListProps {
  preview: readonly SquadMemberPreview[]
  memberCount: number
  leaderId: string
  agents: readonly Agent[]
  members: readonly Member[]
}

/** Lists the first members of a squad in its hover card. */
export function MembersList({ preview, memberCount, leaderId, agents, members }: MembersListProps) {
  const { t } = useT('squads')
  const paths = useWorkspacePaths()
  const shown = preview.slice(0, SHOWN)
  const hidden = memberCount - shown.length
  return (
    <CardSection
      heading={`${t(($) => $.profile_card.members_section)} · ${memberCount}`}
      more={hidden > 0 && t(($) => $.profile_card.more_members, { count: hidden })}
    >
      {shown.map(({ member_type, member_id: id }) => {
        const isAgent = member_type === 'agent'
        const agent = isAgent ? agents.find((candidate) => candidate.id === id) : undefined
        const member = isAgent ? undefined : members.find(({ user_id }) => user_id === id)
        return (
          <CardActorLink
            key={`${member_type}:${id}`}
            href={isAgent ? paths.agentDetail(id) : paths.memberDetail(id)}
            avatar={<ActorMark actorType={member_type} actorId={id} size="sm" showStatusDot={isAgent} />}
            name={(agent ?? member)?.name ?? id.slice(0, 8)}
          >
            {isAgent && id === leaderId && (
              <CardChip className="max-w-16 bg-warning-wash text-warning">
                {t(($) => $.members_tab.leader_chip)}
              </CardChip>
            )}
            {member && <span className="max-w-14 truncate text-caption text-muted-foreground">{member.role}</span>}
          </CardActorLink>
        )
      })}
    </CardSection>
  )
}
