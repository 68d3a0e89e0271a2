/*
 * Lists active runs with their agent, state and elapsed time, and puts the runs of a squad into a
 * box under its name. The list reads the clock, the agents and the runtimes once and hands them to
 * its rows, so the durations advance together and the rows start no queries for them. A row
 * combines the run's status with its agent's availability to choose its color.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { deriveAgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'
import { Bell } from 'lucide-react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { workloadConfig } from '../../agents/components/presence-display.ts'
import { activeSince, formatDuration, useActivityNow } from './elapsed-time.ts'
import { groupExecutionTasksByActor } from './execution-units.ts'
import { useIsKnownSquad } from './use-execution-units.ts'

interface ActivityLookups {
  agentById: ReadonlyMap<string, Agent>
  runtimeById: ReadonlyMap<string, AgentRuntime>
}

/**
 * Without data, as while a query is loading, the map is empty and lookups return undefined.
 */
const byId = <Entry extends { id: string }>(entries: readonly Entry[] = []) =>
  new Map(entries.map((entry) => [entry.id, entry]))

function useActivityLookups(): ActivityLookups {
  const ws = useWorkspaceId()
  const { data: agents } = useQuery(agentListOptions(ws))
  const { data: runtimes } = useQuery(runtimeListOptions(ws))
  return { agentById: byId(agents), runtimeById: byId(runtimes) }
}

/** Active runs of an issue, running ones first. Mounted only while its card is open, because it updates every second. */
export function AgentActivityHoverContent({ tasks }: { tasks: readonly AgentTask[] }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const now = useActivityNow()
  const lookups = useActivityLookups()
  const isKnownSquad = useIsKnownSquad()
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (tasks.length === 0) return null
  // A unit stands where its first run stood. For the runs lead (squad S), fern, otis (squad S),
  // the box of S comes first with lead and otis, then fern. If no unit is a squad, the runs are
  // drawn ungrouped in the order given. A run whose squad is no longer known goes to its agent.
  const units = groupExecutionTasksByActor(tasks, isKnownSquad)
  const rows = (own: readonly AgentTask[]) =>
    own.map((task) => <AgentActivityTaskRow key={task.id} task={task} now={now} {...lookups} />)
  return (
    <div className="flex flex-col gap-2">
      <p className="text-caption text-muted-foreground">
        {t(($) => $.agent_activity.hover_header_tasks, { count: tasks.length })}
      </p>
      {units.some(({ type }) => type === 'squad')
        ? units.map(({ type, id, tasks: own }) =>
            type === 'squad' ? (
              <section
                key={`squad:${id}`}
                className="flex flex-col gap-1.5 rounded-sm border border-surface-border px-2.5 py-2"
              >
                <h4 className="flex min-w-0 items-center gap-1.5 text-caption font-medium">
                  <ActorMark actorType="squad" actorId={id} size="xs" />
                  <span className="truncate">{getActorName('squad', id)}</span>
                </h4>
                {rows(own)}
              </section>
            ) : (
              rows(own)
            ),
          )
        : rows(tasks)}
    </div>
  )
}

interface AgentActivityTaskRowProps extends ActivityLookups {
  task: AgentTask
  /**
   * Milliseconds on the server's clock, rounded down to a whole second.
   */
  now: number
}

function AgentActivityTaskRow({ task, now, agentById, runtimeById }: AgentActivityTaskRowProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const agent = agentById.get(task.agent_id)
  // Just the availability is taken from the result, so the empty list of tasks does not mean that
  // the agent is idle. An agent that is not in the map counts as offline, which makes its waiting
  // run look stuck.
  const availability = agent
    ? deriveAgentPresenceDetail({ agent, runtime: runtimeById.get(agent.runtime_id ?? ''), tasks: [], now })
        .availability
    : 'offline'
  // Any other status is shown as queued, including a deferred run.
  const isRunning = task.status === 'running'
  // A queued run is stuck only if its agent is offline. An online agent will soon start it.
  const isStuck = !isRunning && availability !== 'online'
  // Running is tested first, so a running run keeps its color even if its agent appears offline. A
  // waiting run gets the queued color with an unavailable agent and the muted one with an online
  // agent. The dot below follows the same order of tests.
  const textClass = isRunning
    ? workloadConfig.working.textClass
    : isStuck
      ? workloadConfig.queued.textClass
      : 'text-muted-foreground'
  // The time at the end counts from the start of a running run, but from the creation of a waiting
  // one, so there it tells how long the run has waited. It begins again from the start once the
  // run is running. If the start lies after the current second, it shows 0s.
  return (
    <div className="flex items-center gap-2 text-label font-normal">
      <ActorMark actorType="agent" actorId={task.agent_id} size="sm" />
      <span className="min-w-0 truncate font-medium">{getActorName('agent', task.agent_id)}</span>
      {task.wakeup_id && (
        <Bell
          size={12}
          role="img"
          aria-label={t(($) => $.wakeups.triggered_by_wakeup)}
          className="flex-none text-muted-foreground"
        />
      )}
      <span className={cn('ml-auto flex flex-none items-center gap-1.5 text-caption', textClass)}>
        <span
          aria-hidden
          className={cn(
            'size-1.5 rounded-full',
            isRunning ? 'bg-brand' : isStuck ? 'bg-warning' : 'bg-muted-foreground/40',
          )}
        />
        {isRunning ? t(($) => $.agent_activity.status_running) : t(($) => $.agent_activity.status_queued)}
      </span>
      <span className="flex-none text-caption text-muted-foreground tabular-nums">
        {formatDuration(activeSince(task), now)}
      </span>
    </div>
  )
}
