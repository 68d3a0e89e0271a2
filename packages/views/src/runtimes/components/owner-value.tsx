import type { Member } from '@quorvel/core/types/workspace.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'

/** Shows the owner of a machine or runtime in its properties panel. */
export const OwnerValue = ({ member }: { member: Member | undefined }) =>
  member ? (
    <>
      <ActorAvatar actorType="member" actorId={member.user_id} name={member.name} size="xs" enableHoverCard />
      <span className="truncate">{member.name}</span>
    </>
  ) : (
    <span className="text-muted-foreground">—</span>
  )
