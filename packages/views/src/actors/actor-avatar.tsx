import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { AgentAvatarHoverCard } from '../agents/components/agent-avatar-hover-card.tsx'
import { MemberAvatarHoverCard } from '../members/member-avatar-hover-card.tsx'
import { SquadAvatarHoverCard } from '../squads/components/squad-avatar-hover-card.tsx'
import { ActorAvatarProfileLink } from './actor-avatar-profile-link.tsx'
import { type ActorMarkProps, drawActorMark } from './actor-mark.tsx'

export interface ActorAvatarProps extends ActorMarkProps {
  /** Whoever has left the workspace gets neither link nor card. */
  profileRequiresDirectoryEntry?: boolean
  enableHoverCard?: boolean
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
  profileRequiresDirectoryEntry = false,
  enableHoverCard = false,
  hoverCardVariant = 'profile',
  profileLink = true,
  ...mark
}: ActorAvatarProps) {
  const { actorType, actorId } = mark
  const actors = useActorName()
  const paths = useWorkspacePaths()
  // While nobody knows yet, most of them will turn out to be there.
  const hasProfile = !profileRequiresDirectoryEntry || actors.hasActor(actorType, actorId) !== false
  const profilePath = profilePaths[actorType]

  let content = drawActorMark(actors, mark)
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
