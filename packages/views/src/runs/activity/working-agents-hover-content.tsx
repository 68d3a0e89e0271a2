/*
 * Renders the list inside the hover cards of the working-agent chips, or a short message if there
 * is nothing to list. Units come from the caller or are derived here from `agents`, and then one
 * row is drawn per unit. A row names the agent or squad, its member agents in brackets if it has
 * any, and its number of running tasks.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkingAgent } from '@quorvel/core/types/task.ts'
import { ActorMark } from '../../actors/actor-mark.tsx'
import type { WorkingExecutionUnit } from './execution-units.ts'
import { useWorkingExecutionUnits } from './use-execution-units.ts'

interface WorkingAgentsHoverContentProps {
  /** The working agents. Undefined until the server has responded. */
  agents: readonly WorkingAgent[] | undefined
  /** The units of `agents`, if the caller already has them. */
  units?: readonly WorkingExecutionUnit[] | undefined
}

/** Working agents and squads in a scope of issues, with their numbers of runs. */
export function WorkingAgentsHoverContent({ agents, units: given }: WorkingAgentsHoverContentProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Hooks can't be called conditionally, so when the caller has passed units this gets undefined,
  // which makes the hook skip the grouping and return undefined.
  const own = useWorkingExecutionUnits(given ? undefined : agents)
  // An empty list from the caller is kept, because `??` replaces just null and undefined.
  const units = given ?? own
  // An empty array is truthy, so this matches missing data and not a known zero, which the next
  // line handles.
  if (!units) return <p className="text-muted-foreground">{t(($) => $.agent_activity.unknown_hover)}</p>
  if (units.length === 0) return <p className="text-muted-foreground">{t(($) => $.agent_activity.empty_hover)}</p>
  return (
    <div className="flex flex-col gap-2">
      <p className="text-caption text-muted-foreground">
        {t(($) => $.agent_activity.hover_header, { count: units.length })}
      </p>
      {units.map(({ type, id, memberAgentIds, runningTaskCount }) => (
        <div key={`${type}:${id}`} className="flex items-center gap-2">
          <ActorMark actorType={type} actorId={id} size="sm" />
          <span className="min-w-0 truncate">
            <span className="font-medium">{getActorName(type, id)}</span>
            {memberAgentIds.length > 0 && (
              <span className="text-muted-foreground">
                {' '}
                ({memberAgentIds.map((member) => getActorName('agent', member)).join('、')})
              </span>
            )}
          </span>
          <span className="ml-auto flex-none text-caption text-muted-foreground tabular-nums">
            {t(($) => $.agent_activity.tasks_count, { count: runningTaskCount })}
          </span>
        </div>
      ))}
    </div>
  )
}
