import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { ActorAvatar as Mark } from '@quorvel/ui/components/common/actor-avatar.tsx'
import type { AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import type { ReactNode } from 'react'
import { AgentAvatarHoverCard } from '../agents/components/agent-avatar-hover-card.tsx'
import { AgentStatusDot } from '../agents/components/agent-status-dot.tsx'
import { MemberAvatarHoverCard } from '../members/member-avatar-hover-card.tsx'
import { SquadAvatarHoverCard } from '../squads/components/squad-avatar-hover-card.tsx'
import { ActorAvatarProfileLink } from './actor-avatar-profile-link.tsx'

export interface ActorAvatarProps {
  actorType: ActorType
  /** A person's user id, or the id of an agent or a squad. */
  actorId: string
  /** For what was stored with an event. Without them the workspace's directory tells. */
  name?: string
  /** Null: no picture. */
  avatarUrl?: string | null
  /** Whoever has left the workspace gets neither link nor card. */
  profileRequiresDirectoryEntry?: boolean
  size?: AvatarSize
  className?: string
  enableHoverCard?: boolean
  /** Whether an agent can be reached. */
  showStatusDot?: boolean
  /** What the card of an agent tells: who it is, or what it does now. */
  hoverCardVariant?: 'profile' | 'live'
  profileLink?: boolean
}

const profilePaths: Partial<Record<ActorType, (paths: WorkspacePaths, id: string) => string>> = {
  member: (paths, id) => paths.memberDetail(id),
  agent: (paths, id) => paths.agentDetail(id),
  squad: (paths, id) => paths.squadDetail(id),
}

/** Whoever a type and an id name, wherever they are shown. It makes no request and no subscription of its own. */
export function ActorAvatar({
  actorType,
  actorId,
  name,
  avatarUrl,
  profileRequiresDirectoryEntry = false,
  size,
  className,
  enableHoverCard = false,
  showStatusDot = false,
  hoverCardVariant = 'profile',
  profileLink = true,
}: ActorAvatarProps) {
  const actors = useActorName()
  const paths = useWorkspacePaths()
  const shownName = name ?? actors.getActorName(actorType, actorId)
  // While nobody knows yet, most of them will turn out to be there.
  const hasProfile = !profileRequiresDirectoryEntry || actors.hasActor(actorType, actorId) !== false
  const profilePath = profilePaths[actorType]

  let content: ReactNode = (
    <Mark
      name={shownName}
      initials={actors.getActorInitials(actorType, actorId, shownName)}
      avatarUrl={
        avatarUrl === undefined ? actors.getActorAvatarUrl(actorType, actorId) : resolvePublicFileUrl(avatarUrl)
      }
      isAgent={actorType === 'agent'}
      isSystem={actorType === 'system'}
      isSquad={actorType === 'squad'}
      size={size}
      className={className}
    />
  )
  if (showStatusDot && actorType === 'agent') {
    content = (
      <span className="relative inline-flex flex-none align-middle">
        {content}
        <AgentStatusDot agentId={actorId} size={size} />
      </span>
    )
  }
  if (!hasProfile) return content
  if (profileLink && profilePath) {
    content = <ActorAvatarProfileLink href={profilePath(paths, actorId)}>{content}</ActorAvatarProfileLink>
  }
  if (!enableHoverCard) return content
  switch (actorType) {
    case 'agent':
      return (
        <AgentAvatarHoverCard agentId={actorId} variant={hoverCardVariant}>
          {content}
        </AgentAvatarHoverCard>
      )
    case 'member':
      return <MemberAvatarHoverCard userId={actorId}>{content}</MemberAvatarHoverCard>
    case 'squad':
      return <SquadAvatarHoverCard squadId={actorId}>{content}</SquadAvatarHoverCard>
    default:
      return content
  }
}
