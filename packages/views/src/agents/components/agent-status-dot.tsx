import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import { useAgentPresenceDetail } from '@quorvel/core/agents/use-agent-presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { AVATAR_SIZE_PX, type AvatarSize } from '@quorvel/ui/lib/avatar.ts'
import { availabilityConfig } from './presence-display.ts'

const known = new WeakMap<Lookup, Partial<Record<AgentAvailability, string>>>()

/**
 * Returns the translated label of an availability. Cached, because a page can have a thousand dots but there are only
 * four labels for each language.
 */
function labelOf(t: Lookup, availability: AgentAvailability): string {
  const labels = known.get(t) ?? {}
  known.set(t, labels)
  return (labels[availability] ??= t(($) => $.presence_status_aria, {
    status: t(($) => $.availability[availability]),
  }))
}

/** A dot at the corner of an agent's avatar that shows its availability. */
export function AgentStatusDot({ agentId, size = 'md' }: { agentId: string; size?: AvatarSize }) {
  const { t } = useT('agents')
  const presence = useAgentPresenceDetail(useWorkspaceId(), agentId)
  if (presence === 'loading') return null
  const { availability } = presence
  return (
    <span
      role="img"
      aria-label={labelOf(t, availability)}
      className={cn(
        'absolute right-0 bottom-0 rounded-full ring-1 ring-page-canvas',
        AVATAR_SIZE_PX[size] >= AVATAR_SIZE_PX.md ? 'size-1.5' : 'size-1',
        availabilityConfig[availability].dotClass,
      )}
    />
  )
}
