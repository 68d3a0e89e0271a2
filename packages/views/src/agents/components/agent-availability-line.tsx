import { useAgentPresenceDetail } from '@quorvel/core/agents/use-agent-presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { availabilityConfig } from './presence-display.ts'

/** Shows an agent's availability as a dot and a text. */
export function AgentAvailabilityLine({ workspaceId, agentId }: { workspaceId: string; agentId: string }) {
  const { t } = useT('agents')
  const presence = useAgentPresenceDetail(workspaceId, agentId)
  if (presence === 'loading') return <Skeleton className="my-0.5 h-3 w-16" />
  const { dotClass, textClass } = availabilityConfig[presence.availability]
  return (
    <span className={cn('flex items-center gap-1.5 text-caption', textClass)}>
      <span className={cn('size-1.5 flex-none rounded-full', dotClass)} />
      {t(($) => $.availability[presence.availability])}
    </span>
  )
}
