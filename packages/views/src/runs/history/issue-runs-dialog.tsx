/*
 * Shows the run history of an issue in a dialog. The content queries the tasks, with or without
 * those of sub-issues, and shows a spinner or a retry button until there are some. `RunHistory`
 * then turns them into one timeline, and the stats, the charts, the cost split and the list all
 * draw from that object, so their figures rest on the same runs. The checkbox changes the query,
 * while the switch between the charts only changes what is drawn.
 */
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { collectUnmappedModels } from '@quorvel/core/usage/usage-cost.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState, type ReactNode } from 'react'
import { cacheHitRate, formatTokens, hasTokenFigure, usePercent } from '../../usage/format-usage.ts'
import { useFormatSpend } from '../run-labels.ts'
import { CostSplit } from './cost-split.tsx'
import type { IssueRunTimeline } from './issue-run-timeline.ts'
import { RunActivityChart } from './run-activity-chart.tsx'
import { RunCumulativeChart } from './run-cumulative-chart.tsx'
import { RunDayList } from './run-day-list.tsx'
import { UNDER_A_SECOND } from './use-run-time-formats.ts'
import { useRunTimeline } from './use-run-timeline.ts'

interface IssueRunsDialogContentProps {
  issueId: string
  identifier: string
  issueTitle?: string | undefined
  /** Whether the issue has sub-issues. */
  hasChildren?: boolean
  /** Whether the runs of sub-issues are included when the dialog opens. */
  includeDescendants?: boolean
}

interface IssueRunsDialogProps extends IssueRunsDialogContentProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Run history of an issue: totals, charts and a list. */
export const IssueRunsDialog = ({ open, onOpenChange, ...content }: IssueRunsDialogProps) => (
  <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
    <DialogContent className="flex h-[calc(100%-2rem)] max-h-[56rem] flex-col gap-0 overflow-hidden p-0 sm:max-w-[64rem]">
      <IssueRunsDialogContent {...content} />
    </DialogContent>
  </Dialog>
)

/**
 * Expects the frame of a dialog around it, since it renders the dialog's title and description.
 * The checkbox also appears if only `includeDescendants` is set, so that the runs of sub-issues
 * can be turned off again.
 */
export function IssueRunsDialogContent({
  issueId,
  identifier,
  issueTitle,
  hasChildren = false,
  includeDescendants = false,
}: IssueRunsDialogContentProps) {
  const { t } = useT('issues')
  // The prop gives only the initial value. If it changes while the content is mounted, the
  // checkbox stays as it is.
  const [includeChildren, setIncludeChildren] = useState(includeDescendants)
  const {
    data: tasks,
    dataUpdatedAt,
    isError,
    refetch,
  } = useQuery(issueTasksOptions(issueId, includeChildren, 'history'))
  // `tasks` is checked before `isError`, so a failed refetch leaves the runs that were already
  // loaded on screen. The retry button appears only if there is nothing to show.
  return (
    <>
      <DialogHeader className="flex-none px-6 pt-5 pb-4">
        <DialogTitle>{t(($) => $.runs_timeline.title)}</DialogTitle>
        <div className="flex items-baseline justify-between gap-4">
          <DialogDescription>{[identifier, issueTitle].filter(Boolean).join(' · ')}</DialogDescription>
          {(hasChildren || includeDescendants) && (
            <label className="flex flex-none items-center gap-2 text-label font-normal">
              <Checkbox checked={includeChildren} onCheckedChange={setIncludeChildren} />
              {t(($) => $.execution_log.include_children)}
            </label>
          )}
        </div>
      </DialogHeader>
      {tasks ? (
        <RunHistory tasks={tasks} readAt={dataUpdatedAt} showIssue={includeChildren} />
      ) : (
        <div className="grid flex-1 place-items-center pb-16 text-muted-foreground">
          {isError ? (
            <Button variant="outline" onClick={() => void refetch()}>
              {t(($) => $.execution_log.load_failed_retry)}
            </Button>
          ) : (
            <p role="status" className="flex items-center gap-2">
              <Spinner />
              {t(($) => $.execution_log.loading)}
            </p>
          )}
        </div>
      )}
    </>
  )
}

/** Models without a known price and without a price entered by the person. */
function useUnmappedModels(tasks: readonly AgentTask[]): string[] {
  // Subscribes to the prices so that the component renders again when one changes. The value isn't
  // passed to the function below and serves only as a dependency of the memo.
  const pricings = useCustomPricingStore((state) => state.pricings)
  // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- a price that the person has entered takes its model off the list
  return useMemo(() => collectUnmappedModels(tasks.flatMap(({ usage = [] }) => usage)), [tasks, pricings])
}

interface RunHistoryProps {
  tasks: readonly AgentTask[]
  /**
   * The time of the last successful fetch in milliseconds, as the query reports it.
   */
  readAt: number
  /**
   * True if runs of sub-issues may be among the tasks, so that the list can tell whose runs they
   * are.
   */
  showIssue: boolean
}

function RunHistory({ tasks, readAt, showIssue }: RunHistoryProps) {
  const { t } = useT('issues')
  const timeline = useRunTimeline(tasks, readAt)
  const unmapped = useUnmappedModels(tasks)
  // Looks at the runs and not at the tasks: an issue with nothing but a deferred task has a task
  // but no run. The activity chart divides by the number of runs, so it must not be rendered
  // without one. The hooks have to stay above this return.
  if (timeline.runs.length === 0)
    return (
      <p className="grid flex-1 place-items-center pb-16 text-muted-foreground">{t(($) => $.execution_log.empty)}</p>
    )
  // There are two nested scroll areas. Normally the inner one scrolls the list below the fixed
  // stats and charts, and the outer one takes over when the height doesn't suffice for both. The
  // cost split is left out if no run has reported usage.
  return (
    // In a small window everything scrolls, so that the list keeps its minimum height.
    <div className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain">
      <div className="flex flex-none flex-col gap-5 border-b border-border px-6 pb-5">
        <RunStats timeline={timeline} />
        <RunCharts timeline={timeline} />
        {timeline.pricedCount > 0 && <CostSplit timeline={timeline} />}
      </div>
      <div
        data-tab-scroll-root="issue-runs"
        // `relative` keeps the rows' texts for screen readers, which are absolutely positioned, from making the dialog scrollable.
        className="relative min-h-56 flex-1 overflow-auto px-3 pb-5 [overflow-anchor:none]"
      >
        <RunDayList timeline={timeline} showIssue={showIssue} />
        <div className="flex flex-col gap-1 px-3 pt-5 text-caption text-faint-foreground">
          {unmapped.length > 0 && <p>{t(($) => $.runs_timeline.note_unmapped, { models: unmapped.join(', ') })}</p>}
          <p>{t(($) => $.runs_timeline.note_estimate)}</p>
        </div>
      </div>
    </div>
  )
}

/**
 * The label names the group for screen readers, so its visible text is hidden from them and not
 * read twice. The dialog's tests find a figure by this name.
 */
const Stat = ({ label, children }: { label: string; children: ReactNode }) => (
  <div role="group" aria-label={label} className="flex flex-col gap-0.5">
    <span aria-hidden className="text-caption text-faint-foreground">
      {label}
    </span>
    {children}
  </div>
)

/**
 * The separator belongs to the note, so a figure without a note doesn't end in a dot.
 */
const Note = ({ children }: { children: ReactNode }) => (
  <span className="text-caption font-normal text-muted-foreground"> · {children}</span>
)

/**
 * Draws the row of totals. It adds up nothing itself and only decides which figures are known well
 * enough to be shown.
 */
function RunStats({ timeline }: { timeline: IssueRunTimeline }) {
  const { t } = useT('issues')
  const percent = usePercent()
  const formatSpend = useFormatSpend()
  // `agentMs` adds up the durations of finished runs, while `elapsedMs` spans from the first start
  // to the last end. Two runs side by side of 10 minutes each give 20 minutes of agent time and 10
  // minutes elapsed.
  const { runs, totalCost, totalCredits, pricedCount, tokens, agentMs, elapsedMs } = timeline
  const { failedCount, cancelledCount, activeCount } = timeline
  // Without reported usage the cost and the tokens are unknown, not zero, so they are shown as a
  // dash. Usage of a model without a price does count as reported and gives a cost of zero.
  const isPriced = pricedCount > 0
  const hitRate = cacheHitRate(tokens)
  // A count of zero yields `false` and is filtered out, so four runs with one failure read "4 · 1
  // failed".
  const counts = [
    failedCount > 0 && t(($) => $.runs_timeline.count_failed, { count: failedCount }),
    cancelledCount > 0 && t(($) => $.runs_timeline.count_cancelled, { count: cancelledCount }),
    activeCount > 0 && t(($) => $.runs_timeline.count_active, { count: activeCount }),
  ].filter(Boolean)
  // The timeline has milliseconds but `formatDuration` takes seconds: 90,000 ms are passed as 90.
  const duration = (ms: number) => formatDuration(ms / 1000, UNDER_A_SECOND)
  return (
    <div className="flex flex-wrap items-end gap-x-8 gap-y-3 text-title-sm tabular-nums">
      <Stat label={t(($) => $.runs_timeline.stat_spent)}>
        <span className="text-title-lg">
          {isPriced ? formatSpend({ cost: totalCost, credits: totalCredits }) : '—'}
        </span>
      </Stat>
      <Stat label={t(($) => $.runs_timeline.stat_tokens)}>
        <span>
          {isPriced && hasTokenFigure({ tokens: tokens.total, credits: totalCredits })
            ? formatTokens(tokens.total)
            : '—'}
          {isPriced && hitRate !== undefined && (
            <Note>{t(($) => $.runs_timeline.tokens_cached, { percent: percent(hitRate) })}</Note>
          )}
        </span>
      </Stat>
      <Stat label={t(($) => $.runs_timeline.stat_output)}>{isPriced ? formatTokens(tokens.output) : '—'}</Stat>
      <Stat label={t(($) => $.runs_timeline.stat_agent_time)}>
        <span>
          {duration(agentMs)}
          <Note>{t(($) => $.runs_timeline.elapsed_note, { duration: duration(elapsedMs) })}</Note>
        </span>
      </Stat>
      <Stat label={t(($) => $.runs_timeline.stat_runs)}>
        <span>
          {runs.length}
          {counts.length > 0 && <Note>{counts.join(' · ')}</Note>}
        </span>
      </Stat>
    </div>
  )
}

function RunCharts({ timeline }: { timeline: IssueRunTimeline }) {
  const { t } = useT('issues')
  const [view, setView] = useState<'runs' | 'cumulative'>('runs')
  // Both charts take the same props. As they are different components, switching unmounts the
  // previous one with its state: the activity chart starts with the cost again when the person
  // returns to it. The switch itself is handed down as an element, because the chart places it in
  // its own header, and the choice survives since it is held here.
  const Chart = view === 'runs' ? RunActivityChart : RunCumulativeChart
  return (
    <Chart
      timeline={timeline}
      viewSwitch={
        <Segmented
          label={t(($) => $.runs_timeline.view_label)}
          value={view}
          onChange={setView}
          options={[
            { value: 'runs', label: t(($) => $.runs_timeline.view_runs) },
            { value: 'cumulative', label: t(($) => $.runs_timeline.view_cumulative) },
          ]}
        />
      }
    />
  )
}
