import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { ActorMark } from '../../actors/actor-mark.tsx'

export const targetNameOf = ({ target_name }: Pick<QuickAction, 'target_name'>, t: Lookup): string =>
  target_name || t(($) => $.detail.quick_action_target_fallback)

/** The avatar of the agent or squad that a quick action mentions. Renders nothing if it mentions none. */
export function QuickActionTargetAvatar({ action, className }: { action: QuickAction; className?: string }) {
  const { target_name: name, assignee_type, assignee_id } = action
  if (!name) return null
  const actorType = assignee_type === 'squad' ? 'squad' : 'agent'
  return (
    <ActorMark
      actorType={actorType}
      actorId={assignee_id}
      size="xs"
      showStatusDot={actorType === 'agent'}
      {...(className && { className })}
    />
  )
}
