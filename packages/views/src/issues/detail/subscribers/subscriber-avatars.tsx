import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'

const MAX_AVATARS = 4

export const SubscriberAvatars = ({ subscribers }: { subscribers: readonly IssueSubscriber[] }) => (
  <AvatarGroup>
    {subscribers.slice(0, MAX_AVATARS).map(({ user_type, user_id }) => (
      <ActorAvatar key={`${user_type}:${user_id}`} actorType={user_type} actorId={user_id} size="md" enableHoverCard />
    ))}
    {subscribers.length > MAX_AVATARS && <AvatarGroupCount>+{subscribers.length - MAX_AVATARS}</AvatarGroupCount>}
  </AvatarGroup>
)
