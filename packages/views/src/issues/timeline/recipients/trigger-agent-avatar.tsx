import type { TriggerPreviewAgent } from '@quorvel/core/issues/timeline/recipients.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { ActorMark } from '../../../actors/actor-mark.tsx'

interface TriggerAgentAvatarProps {
  agent: TriggerPreviewAgent
  /** True if the agent won't receive the comment. */
  suppressed: boolean
  showStatusDot?: boolean
}

export const TriggerAgentAvatar = ({
  agent: { id, name, avatar_url },
  suppressed,
  showStatusDot = true,
}: TriggerAgentAvatarProps) => (
  <ActorMark
    actorType="agent"
    actorId={id}
    name={name}
    avatarUrl={avatar_url}
    size="xs"
    showStatusDot={showStatusDot && !suppressed}
    className={cn(suppressed && 'opacity-40 grayscale')}
  />
)
