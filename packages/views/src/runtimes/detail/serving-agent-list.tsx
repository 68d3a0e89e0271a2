/*
 * Renders one link row per agent, or an empty state if there are none. Presence is looked up by
 * agent id in a map that the caller supplies, and the row turns it into an availability dot with a
 * label, followed by the workload if there is any. The rows keep the order of the `agents` array.
 */
import type { PresenceMap } from '@quorvel/core/agents/presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Bot, ChevronRight } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { availabilityConfig, workloadConfig } from '../../agents/components/presence-display.ts'
import { ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'

interface ServingAgentListProps {
  agents: readonly Agent[]
  presenceMap: PresenceMap
  /**
   * Builds the target of each row, which leaves the choice of route to the caller.
   */
  agentHref: (agentId: string) => string
}

/** Lists the agents that use a runtime, with their current activity. */
export function ServingAgentList({ agents, presenceMap, agentHref }: ServingAgentListProps) {
  const { t } = useT('runtimes')
  if (agents.length === 0) return <ObjectSectionEmpty icon={Bot} description={t(($) => $.detail.no_agents)} />
  return (
    <ObjectSectionCard>
      {agents.map((agent) => (
        <AgentRow key={agent.id} agent={agent} presence={presenceMap.get(agent.id)} href={agentHref(agent.id)} />
      ))}
    </ObjectSectionCard>
  )
}

interface AgentRowProps {
  agent: Agent
  /** Undefined while loading. */
  presence: ReturnType<PresenceMap['get']>
  href: string
}

/**
 * Agents without presence still get a complete row, because both lookups below have a default.
 */
function AgentRow({ agent: { id, name }, presence, href }: AgentRowProps) {
  const { t } = useT('runtimes')
  const { t: ofAgents } = useT('agents')
  // The config lookup needs a key even while presence is loading, so the row reads as offline
  // until then.
  const availability = presence?.availability ?? 'offline'
  const { dotClass, textClass } = availabilityConfig[availability]
  // An idle workload hides everything after the availability label. With a busy agent, 2 running
  // and 0 queued tasks add the running chip but no queued chip.
  const workload = presence?.workload ?? 'idle'
  const { icon: Icon, textClass: workTone } = workloadConfig[workload]
  // The row as a whole is the link, so the avatar's own profile link is turned off to avoid a link
  // inside a link.
  return (
    <AppLink
      href={href}
      newTabTitle={name}
      className="flex min-h-11 items-center gap-2.5 px-3.5 py-1.5 hover:bg-surface-hover"
    >
      <ActorAvatar actorType="agent" actorId={id} size="sm" enableHoverCard showStatusDot profileLink={false} />
      <span className="min-w-0 flex-1 truncate">{name}</span>
      <span className="flex flex-none items-center gap-1.5 text-caption">
        <span className={cn('size-2 rounded-full', dotClass)} />
        <span className={textClass}>{ofAgents(($) => $.availability[availability])}</span>
        {presence && workload !== 'idle' && (
          <>
            <span className="text-faint-foreground">·</span>
            <Icon aria-hidden className={cn('size-3.5', workTone)} />
            <span className={workTone}>{ofAgents(($) => $.workload[workload])}</span>
            {presence.runningCount > 0 && (
              <span className="text-muted-foreground">
                {t(($) => $.detail.running_chip, { count: presence.runningCount })}
              </span>
            )}
            {presence.queuedCount > 0 && (
              <span className="text-muted-foreground">
                {t(($) => $.detail.queued_chip, { count: presence.queuedCount })}
              </span>
            )}
          </>
        )}
      </span>
      <ChevronRight size={14} aria-hidden className="flex-none text-faint-foreground" />
    </AppLink>
  )
}
