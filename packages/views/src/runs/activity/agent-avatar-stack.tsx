import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { AVATAR_SIZE_PX, type AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import type { CSSProperties } from 'react'
import { drawActorMark } from '../../actors/actor-mark.tsx'

interface AgentAvatarStackProps {
  agentIds?: readonly string[]
  /** The agents and squads to show, as an alternative to `agentIds`. */
  actors?: readonly { type: ActorType; id: string }[]
  size?: AvatarSize
  /** Maximum number of avatars. The rest is shown as a number. */
  max?: number
  /** Use "half" if all runs are waiting. */
  opacity?: 'full' | 'half'
  className?: string
}

const rem = (px: number) => `${px / 16}rem`

/** Overlapping avatars of working agents. Ignores the pointer, because the element around it opens the card or popover. */
export function AgentAvatarStack({
  agentIds = [],
  actors = agentIds.map((id) => ({ type: 'agent', id })),
  size = 'sm',
  max = 3,
  opacity = 'full',
  className,
}: AgentAvatarStackProps) {
  const { t } = useT('agents')
  const names = useActorName()
  if (actors.length === 0) return null
  const diameter = AVATAR_SIZE_PX[size]
  const rest = actors.length - max
  return (
    <AvatarGroup
      style={{ '--overlap': rem(-Math.round(diameter * 0.3)) } as CSSProperties}
      className={cn(
        'pointer-events-none flex-none [&>:not(:last-child)]:me-(--overlap)',
        opacity === 'half' && 'opacity-50',
        className,
      )}
    >
      {actors.slice(0, max).map(({ type, id }) => (
        <span key={`${type}:${id}`} className="inline-flex">
          {drawActorMark(names, { actorType: type, actorId: id, size })}
        </span>
      ))}
      {rest > 0 && (
        <AvatarGroupCount
          role="img"
          aria-label={t(($) => $.avatar_stack.overflow_aria, { count: rest })}
          style={{
            width: rem(diameter),
            height: rem(diameter),
            fontSize: rem(Math.max(9, Math.round(diameter * 0.45))),
          }}
        >
          +{rest}
        </AvatarGroupCount>
      )}
    </AvatarGroup>
  )
}
