/*
 * Renders the tooltip content for a single run: what triggered it, a line of facts beside the
 * agent's avatar, and what it cost. `RunHoverCard` puts its text inside `ChartCard` and takes the
 * state text from `useRunState`, which can also be used without the card. The run's `usage`
 * decides the lower half: without it, a fallback sentence appears and the breakdown is left out,
 * even when `parts` is true.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { formatTokens, hasTokenFigure } from '../../usage/format-usage.ts'
import { useFormatSpend, useStatusLabel, useTriggerText } from '../run-labels.ts'
import { RunTriggerLabel } from '../run-trigger-label.tsx'
import { COST_PARTS, useCostPartLabel } from './chart-colours.ts'
import { Swatch } from './cost-split.tsx'
import type { TimelineRun } from './issue-run-timeline.ts'
import { UNDER_A_SECOND, useRunTimeFormats } from './use-run-time-formats.ts'

/** Tooltip of the charts. They position it themselves. */
export const ChartCard = ({ children }: { children: ReactNode }) => (
  <div className="flex w-64 flex-col gap-1 rounded-popover border border-surface-border bg-popover px-3 py-2 text-caption shadow-menu">
    {children}
  </div>
)

/** Duration of a completed run, else its status. */
export function useRunState({ task, durationMs }: TimelineRun): string {
  // Looked up before the choice below, because a hook has to run on every render, including those
  // that return the duration.
  const label = useStatusLabel(task.status)
  // The formatter is given seconds, so a `durationMs` of 90000 is passed as 90. A duration of 0
  // still counts as known; only `undefined` falls back to the label.
  return task.status === 'completed' && durationMs !== undefined
    ? formatDuration(durationMs / 1000, UNDER_A_SECOND)
    : label
}

interface RunHoverCardProps {
  run: TimelineRun
  /** Whether to list the tokens by type. */
  parts: boolean
}

export function RunHoverCard({ run, parts }: RunHoverCardProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { dateAndTime } = useRunTimeFormats()
  const formatSpend = useFormatSpend()
  const partLabel = useCostPartLabel()
  const trigger = useTriggerText(run.task)
  const state = useRunState(run)
  const { task, usage, startMs } = run
  // The order here is the order on screen. An entry can be empty, such as a missing
  // `issue_identifier`, and is filtered out before joining so that no separator is left without
  // text.
  const facts = [getActorName('agent', task.agent_id), task.issue_identifier, dateAndTime(startMs), state]
  return (
    <ChartCard>
      <RunTriggerLabel
        task={task}
        fallback={trigger}
        render={(label) => <p className="truncate text-label">{label}</p>}
      />
      <p className="flex items-center gap-1.5 text-muted-foreground">
        <ActorAvatar actorType="agent" actorId={task.agent_id} size="xs" profileLink={false} />
        <span className="min-w-0">{facts.filter(Boolean).join(' · ')}</span>
      </p>
      {usage ? (
        <p className="tabular-nums">
          <span className="font-medium">{formatSpend(usage)}</span>
          {hasTokenFigure(usage) &&
            ` · ${t(($) => $.runs_timeline.tokens_count, { tokens: formatTokens(usage.tokens) })}`}
        </p>
      ) : (
        <p className="text-muted-foreground">{t(($) => $.runs_timeline.no_usage)}</p>
      )}
      {parts &&
        usage &&
        COST_PARTS.filter(({ key }) => usage[key] > 0).map(({ key, swatch }) => (
          <p key={key} className="flex items-center gap-1.5 tabular-nums">
            <Swatch className={swatch} />
            <span className="flex-1 text-muted-foreground">{partLabel(key)}</span>
            {formatTokens(usage[key])}
          </p>
        ))}
    </ChartCard>
  )
}
