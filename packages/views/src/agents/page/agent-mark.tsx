import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { availabilityConfig } from '../components/presence-display.ts'

interface AgentMarkProps {
  agent: Agent
  presence: AgentPresenceDetail | undefined
}

/** The avatar at the top of an agent's page. */
export function AgentMark({ agent, presence }: AgentMarkProps) {
  const { t } = useT('agents')
  return (
    <span className="relative inline-flex size-12 [--avatar-slot-size:3rem]">
      <ActorMark actorType="agent" actorId={agent.id} name={agent.name} avatarUrl={agent.avatar_url ?? null} />
      {presence && (
        <span
          role="img"
          aria-label={t(($) => $.presence_status_aria, {
            status: t(($) => $.availability[presence.availability]),
          })}
          className={cn(
            'absolute -right-0.5 -bottom-0.5 size-3 rounded-full ring-2 ring-page-canvas',
            availabilityConfig[presence.availability].dotClass,
          )}
        />
      )}
    </span>
  )
}
