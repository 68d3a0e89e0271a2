/*
 * Draws one run as a grid row, with its details in a collapsible area underneath. The row keeps no
 * state of its own: the parent passes `open`, and the chevron button reports clicks through
 * `onToggle`. The status reason is looked up once and handed to both the state cell and the
 * details, so the two agree. `columnsClass` is exported so that a header can share the widths,
 * which means that a cell added here needs a matching column there.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Collapsible, CollapsibleContent } from '@quorvel/ui/components/collapsible.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { ArrowRight, Ban, ChevronRight, CircleX } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { formatTokens, hasTokenFigure } from '../../usage/format-usage.ts'
import { AttributionBadge } from '../attribution-badge.tsx'
import { RetryRunButton } from '../retry-run-button.tsx'
import { useFormatSpend, useStatusLabel, useTriggerText } from '../run-labels.ts'
import { useStatusReason } from '../run-reason-labels.ts'
import { RunTriggerLabel } from '../run-trigger-label.tsx'
import { TranscriptButton } from '../transcript/transcript-button.tsx'
import { canRetryRun } from '../use-retry-run.ts'
import { shortModelName, type TimelineRun } from './issue-run-timeline.ts'
import { RunDetails } from './run-details.tsx'
import { UNDER_A_SECOND, useRunTimeFormats } from './use-run-time-formats.ts'

/** Columns of the header and rows: time, person, trigger, arrow, agent, model, duration, tokens, cost, actions, toggle. */
export const columnsClass = cn(
  'grid items-center gap-x-3 px-3',
  'grid-cols-[2.75rem_1rem_minmax(6rem,1fr)_0.75rem_minmax(4.5rem,6.5rem)_minmax(4.5rem,6.75rem)_5.75rem_3.5rem_var(--cost-column)_3.25rem_1.5rem]',
)

/**
 * `open` and `onToggle` belong together: the row changes nothing by itself, so it stays closed
 * unless the parent answers the call with a new `open`.
 */
interface RunListRowProps {
  run: TimelineRun
  /**
   * Puts the issue in front of the trigger text, as its identifier or, when that is missing, its
   * id.
   */
  showIssue: boolean
  open: boolean
  onToggle: () => void
}

/**
 * The action buttons fade out only on devices that can hover, and come back when the row is
 * hovered or something in their cell has focus. On touch screens they stay visible, as there would
 * be no hover to reveal them.
 */
export function RunListRow({ run, showIssue, open, onToggle }: RunListRowProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { time } = useRunTimeFormats()
  const formatSpend = useFormatSpend()
  const { task, startMs, usage } = run
  const agentName = getActorName('agent', task.agent_id)
  // Can be undefined. The state cell then uses the status label as its tooltip instead.
  const reason = useStatusReason(task)
  // Links the toggle to the area it opens: the same id goes to `aria-controls` and to
  // `RunDetails`. It contains the task id, so that rows on the same page don't share one.
  const detailsId = `run-details-${task.id}`
  const toggleLabel = t(($) => $.runs_timeline.details_toggle)
  // Used as the tooltip of the cost cell when it shows only a dash. The token cell can show a dash
  // even with usage, when that has no token figure.
  const noUsage = t(($) => $.runs_timeline.no_usage)
  return (
    <div className={cn('rounded-sm', open && 'bg-surface-hover')}>
      <div
        data-run-row={task.id}
        className={cn(columnsClass, 'group/run h-9 rounded-sm text-label font-normal hover:bg-surface-hover')}
      >
        <span className="text-caption text-faint-foreground tabular-nums">{time(startMs)}</span>
        <AttributionBadge attribution={task.attribution} variant="avatar" className="col-start-2" />
        <TriggerCell run={run} showIssue={showIssue} />
        <ArrowRight size={12} aria-hidden className="text-faint-foreground" />
        <span className="flex min-w-0 items-center gap-1.5">
          <ActorAvatar actorType="agent" actorId={task.agent_id} size="xs" enableHoverCard />
          <span className="truncate">{agentName}</span>
        </span>
        <span className="min-w-0 truncate text-caption text-muted-foreground">
          {usage?.models[0] ? (
            <span title={usage.models.join(', ')} className="rounded-xs bg-muted px-1.5 py-0.5">
              {shortModelName(usage.models[0])}
            </span>
          ) : (
            '—'
          )}
        </span>
        <StateCell run={run} reason={reason} />
        <span className="text-right text-caption text-muted-foreground tabular-nums">
          {usage && hasTokenFigure(usage) ? formatTokens(usage.tokens) : '—'}
        </span>
        <span title={usage ? undefined : noUsage} className="truncate text-right font-medium tabular-nums">
          {usage ? formatSpend(usage) : '—'}
        </span>
        <span className="flex justify-end focus-within:opacity-100 group-hover/run:opacity-100 [@media(hover:hover)]:not-focus-within:not-group-hover/run:opacity-0">
          <TranscriptButton
            task={task}
            agentName={agentName}
            isLive={task.status === 'running'}
            title={t(($) => $.execution_log.transcript_tooltip)}
          />
          {canRetryRun(task) && <RetryRunButton task={task} />}
        </span>
        <DeferredTooltip
          content={toggleLabel}
          trigger={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={toggleLabel}
              aria-expanded={open}
              aria-controls={detailsId}
              onClick={onToggle}
            >
              <ChevronRight className={cn('transition-[rotate] motion-reduce:transition-none', open && 'rotate-90')} />
            </Button>
          }
        />
      </div>
      <RunDetailsDisclosure open={open}>
        <RunDetails id={detailsId} run={run} reason={reason} />
      </RunDetailsDisclosure>
    </div>
  )
}

/**
 * Controlled through `open` alone and without a trigger of its own, because the button that
 * toggles it sits in the grid row above, outside the collapsible element.
 */
const RunDetailsDisclosure = ({ open, children }: { open: boolean; children: ReactNode }) => (
  <Collapsible open={open}>
    <CollapsibleContent>{children}</CollapsibleContent>
  </Collapsible>
)

/**
 * Shows why the run started. The text is muted when the run has no usage and isn't active. A
 * tooltip repeats the label, but `shouldOpen` ties it to whether the text is clipped.
 */
function TriggerCell({ run: { task, usage, active }, showIssue }: { run: TimelineRun; showIssue: boolean }) {
  const { t } = useT('issues')
  const text = useTriggerText(task)
  // Only a summary that comes with a comment id, on a run without a wakeup, is put in quotes. A
  // run with all three fields therefore shows its text plain. The result may be a string or
  // undefined rather than a boolean, so use it only as a condition.
  const isQuote = !task.wakeup_id && task.trigger_summary && task.trigger_comment_id
  return (
    // The column is set explicitly, because the previous one can be empty.
    <span className={cn('col-start-3 flex min-w-0 items-baseline gap-2', !usage && !active && 'text-muted-foreground')}>
      {showIssue && (
        <span
          translate="no"
          title={task.issue_title}
          className="flex-none font-mono text-caption text-muted-foreground"
        >
          {task.issue_identifier ?? task.issue_id}
        </span>
      )}
      <RunTriggerLabel
        task={task}
        fallback={isQuote ? t(($) => $.runs_timeline.quoted, { text }) : text}
        render={(label) => (
          <DeferredTooltip
            content={label}
            shouldOpen={clipsContent}
            trigger={<span className="truncate">{label}</span>}
          />
        )}
      />
    </span>
  )
}

/** Duration of a completed run, else its status. */
function StateCell({ run, reason }: { run: TimelineRun; reason: string | undefined }) {
  // The checks below run in order, and the first match decides the cell. `active` comes from the
  // timeline run, not from the task's status.
  const { task, active, durationMs } = run
  const label = useStatusLabel(task.status)
  // Shared frame of all variants, so that they have the same alignment and tooltip. The tooltip
  // prefers the reason, which says more than the label.
  const cell = (className: string, content: ReactNode) => (
    <span
      title={reason ?? label}
      className={cn('flex min-w-0 items-center justify-end gap-1.5 text-caption tabular-nums', className)}
    >
      {content}
    </span>
  )
  // For states that are spelled out. The icons are hidden from screen readers because the label
  // beside them already names the state.
  const named = (icon: ReactNode) => (
    <>
      {icon}
      <span className="truncate">{label}</span>
    </>
  )
  // Has to come first: an active run shows its status even when `durationMs` is set.
  if (active) return cell('text-info', named(<span aria-hidden className="size-1.5 flex-none rounded-full bg-info" />))
  // Failed and cancelled runs return before the duration is considered, so theirs is not shown in
  // this cell.
  if (task.status === 'failed') return cell('text-destructive', named(<CircleX size={12} aria-hidden />))
  if (task.status === 'cancelled') return cell('text-muted-foreground', named(<Ban size={12} aria-hidden />))
  // Whatever remains shows its duration, or a dash if that is undefined: 1500 is passed on as 1.5
  // seconds. Since the status is no longer visible here, it is added for screen readers.
  return cell(
    'text-muted-foreground',
    <>
      {durationMs === undefined ? '—' : formatDuration(durationMs / 1000, UNDER_A_SECOND)}
      <span className="sr-only">{label}</span>
    </>,
  )
}
