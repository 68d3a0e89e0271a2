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
  /**
   * Set it if the actor may have left the workspace. The avatar then has neither a link nor a hover card for such an
   * actor.
   */
  profileRequiresDirectoryEntry?: boolean
  enableHoverCard?: boolean
  /** Which card to show for an agent: "profile" describes the agent, "live" shows what it is working on. */
  hoverCardVariant?: 'profile' | 'live'
  profileLink?: boolean
}

const profilePaths: Partial<Record<ActorType, (paths: WorkspacePaths, id: string) => string>> = {
  member: (paths, id) => paths.memberDetail(id),
  agent: (paths, id) => paths.agentDetail(id),
  squad: (paths, id) => paths.squadDetail(id),
}

/**
 * The avatar of a person, agent or squad, with an optional link and hover card. It sends no requests and reads names
 * and images from the workspace's cached lists.
 */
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
  // `hasActor` is undefined while the lists are loading. The actor then counts as present, because most of them are.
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
