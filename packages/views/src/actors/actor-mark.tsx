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
  /** For what was stored with an event. Without them the workspace's directory tells. */
  name?: string
  /** Null: no picture. */
  avatarUrl?: string | null
  size?: AvatarSize
  className?: string
  /** Whether an agent can be reached. */
  showStatusDot?: boolean
}

/** Picture and dot alone, for where a link or a card is around them already. */
export const ActorMark = (props: ActorMarkProps): ReactNode => drawActorMark(useActorName(), props)

/** A function, so that an avatar is one component: lists draw them by the thousand. */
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
