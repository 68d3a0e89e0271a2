import type { ActorType } from '@quorvel/core/types/actor.ts'
import { ActorAvatar } from './actor-avatar.tsx'

interface ActorWithNameProps {
  type: ActorType
  id: string
  /** Undefined for an actor who has left the workspace. The start of the id is then shown instead. */
  name: string | undefined
  size?: 'xs' | 'sm'
}

/** A small avatar with a name, for a cell or a menu item. */
export function ActorWithName({ type, id, name = id.slice(0, 8), size = 'xs' }: ActorWithNameProps) {
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <ActorAvatar actorType={type} actorId={id} name={name} size={size} profileLink={false} />
      <span className="truncate">{name}</span>
    </span>
  )
}

/** A person, agent or squad as an option of a list's filter. */
export const actorOption = (type: ActorType, id: string, name: string | undefined) => ({
  label: <ActorWithName type={type} id={id} name={name} />,
  name,
})
