/*
 * Renders a toggle button that shows how many agents and squads are working and lists them on
 * hover. The agents are first reduced to one of three activity states, which together with `value`
 * decides the button's look, its label and its figure. The filter itself belongs to the caller: a
 * click calls `onToggle`, and the button changes when a new `value` comes back.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkingAgent } from '@quorvel/core/types/task.ts'
import { Button, type ButtonVariant } from '@quorvel/ui/components/button.tsx'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { AgentAvatarStack } from './agent-avatar-stack.tsx'
import { useWorkingExecutionUnits } from './use-execution-units.ts'
import { WorkingAgentsHoverContent } from './working-agents-hover-content.tsx'

/**
 * Keeps "no answer yet" apart from "nobody is working", so that a pending answer is not shown as
 * zero.
 */
type ChipActivity = 'unknown' | 'none' | 'some'

/**
 * Undefined gives 'unknown', an empty list 'none' and a longer list 'some'.
 */
export function chipActivity(agents: readonly WorkingAgent[] | undefined): ChipActivity {
  if (!agents) return 'unknown'
  return agents.length > 0 ? 'some' : 'none'
}

/** How the chip looks. `value` is true while the list is filtered by working agents. */
export function chipAppearance(value: boolean, activity: ChipActivity): { variant: ButtonVariant; isMuted: boolean } {
  // An active filter takes precedence over the activity, so the button stays prominent and can be
  // recognised as switched on even when no agent is working.
  if (value) return { variant: 'brand', isMuted: false }
  // Without the filter, 'some' gives a subtle brand button, 'none' a muted outline and 'unknown'
  // an outline that is not muted.
  return { variant: activity === 'some' ? 'brandSubtle' : 'outline', isMuted: activity === 'none' }
}

interface WorkspaceAgentWorkingChipProps {
  value: boolean
  onToggle: () => void
  /** Working agents on the listed issues. */
  agents: readonly WorkingAgent[] | undefined
  /** Shows only the number, without a label. */
  compact?: boolean
}

/** Number of agents and squads that work on the listed issues. A click filters the list by them. */
export function WorkspaceAgentWorkingChip({
  value,
  onToggle,
  agents,
  compact = false,
}: WorkspaceAgentWorkingChipProps) {
  const { t } = useT('issues')
  const units = useWorkingExecutionUnits(agents)
  const activity = chipActivity(agents)
  const { variant, isMuted } = chipAppearance(value, activity)
  // Also 0 while the agents are unknown, so the label and the figure check `activity` before they
  // use it.
  const count = units?.length ?? 0
  const label =
    activity === 'unknown'
      ? t(($) => $.agent_activity.chip_agents_working_unknown)
      : t(($) => $.agent_activity.chip_agents_working, { count })
  // In compact mode this is the whole visible text. Otherwise a known number appears in narrow
  // headers, where the label is hidden, while the dash for an unknown one appears at both widths.
  const figure = activity === 'unknown' ? '—' : count
  return (
    <HoverCard>
      <HoverCardTrigger
        render={
          <Button
            size="sm"
            variant={variant}
            aria-pressed={value}
            aria-label={label}
            className={cn('tabular-nums', isMuted && 'text-muted-foreground')}
            onClick={onToggle}
          />
        }
      >
        {activity === 'some' && <AgentAvatarStack actors={units ?? []} className="[--avatar-ring:transparent]" />}
        {compact ? (
          figure
        ) : (
          <>
            {/* The label already contains a known number. */}
            <span className={cn(activity !== 'unknown' && 'hidden @max-2xl/collection-header:inline')}>{figure}</span>
            <span className="@max-2xl/collection-header:hidden">{label}</span>
          </>
        )}
      </HoverCardTrigger>
      <HoverCardContent align="end" className="w-72">
        <WorkingAgentsHoverContent agents={agents} units={units} />
      </HoverCardContent>
    </HoverCard>
  )
}
