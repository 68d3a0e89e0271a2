import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { ActorAvatar as Mark } from '@quorvel/ui/components/actor-avatar.tsx'
import type { AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import type { ReactNode } from 'react'
import { AgentStatusDot } from '../agents/components/agent-status-dot.tsx'

export interface ActorMarkProps {
  actorType: ActorType
  /** A person's user id, or the id of an agent or a squad. */
  actorId: string
  /** The name that was stored with an event. By default, the current name is read from the workspace's lists. */
  name?: string
  /** The image that was stored with an event. Null means no image, undefined means the current one. */
  avatarUrl?: string | null
  size?: AvatarSize
  className?: string
  /** Whether to show an agent's availability as a dot. People and squads have none. */
  showStatusDot?: boolean
}

/** An avatar without a link or hover card, for use inside an element that already has them. */
export const ActorMark = (props: ActorMarkProps): ReactNode => drawActorMark(useActorName(), props)

/**
 * Renders an avatar. A function instead of a component, because lists contain thousands of avatars and each component
 * costs time.
 */
export function drawActorMark(
  actors: ReturnType<typeof useActorName>,
  { actorType, actorId, name, avatarUrl, size, className, showStatusDot = false }: ActorMarkProps,
): ReactNode {
  const shownName = name ?? actors.getActorName(actorType, actorId)
  const picture = (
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
  if (!showStatusDot || actorType !== 'agent') return picture
  return (
    <span className="relative inline-flex flex-none align-middle">
      {picture}
      <AgentStatusDot agentId={actorId} size={size} />
    </span>
  )
}
