/*
 * Shows the runs of one issue in the sidebar: the active ones on top, the latest past ones below,
 * and a count or the spend in the header. One query result feeds everything: buildExecutionLog
 * splits it into rows, HeaderStatus sums it up, and useHostedTranscript gets it so that an open
 * transcript is rendered by the section and not by a row. Rows only report which transcript to
 * open or close. The subtree choice is also held here, and decides both which runs are loaded and
 * whether rows name their issue. The full history is a separate dialog.
 */
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { Maximize2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { IssueSidebarCollapsible } from '../../issues/sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../../issues/sidebar/issue-sidebar-section-header.tsx'
import { useRunTimeline } from '../history/use-run-timeline.ts'
import { useFormatSpend } from '../run-labels.ts'
import { useHostedTranscript } from '../transcript/use-hosted-transcript.tsx'
import { ActiveTaskRow } from './active-task-row.tsx'
import { buildExecutionLog } from './log-order.ts'
import { PastRow } from './past-row.tsx'
import { QueuedTasksGroup } from './queued-tasks-group.tsx'

/**
 * The import sits inside the callback, so the dialog's code is loaded on demand. The named export
 * is passed on as `default`.
 */
const IssueRunsDialog = lazyDialog(async () => ({
  default: (await import('../history/issue-runs-dialog.tsx')).IssueRunsDialog,
}))

interface ExecutionLogSectionProps {
  issueId: string
  /**
   * Only passed on to the history dialog, like issueTitle. The section doesn't show either of
   * them.
   */
  identifier?: string
  issueTitle?: string
  /** Whether the issue has sub-issues. */
  hasChildren?: boolean
}

/**
 * One shared array, so that the default for missing data is the same object on each render. A
 * literal `[]` as the default would be a new one each time, and the useMemo that depends on it
 * would recompute on every render while loading.
 */
const noTasks: AgentTask[] = []

/** Sidebar section with the active and the latest past runs of an issue. */
export function ExecutionLogSection({
  issueId,
  identifier = '',
  issueTitle,
  hasChildren = false,
}: ExecutionLogSectionProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(true)
  const [isSubtree, setSubtree] = useState(false)
  // Undefined until the history is opened for the first time, then true or false. The dialog is
  // mounted once this is defined and stays mounted with `open` false after closing.
  const [isHistoryOpen, setHistoryOpen] = useState<boolean>()
  // The checkbox is only shown for an issue with sub-issues. Combining both values makes sure that
  // a tick has no effect once hasChildren turns false, when the user could no longer remove it.
  const includeChildren = hasChildren && isSubtree
  const query = useQuery(issueTasksOptions(issueId, includeChildren))
  const { data: tasks = noTasks, dataUpdatedAt } = query
  const log = useMemo(() => buildExecutionLog(tasks), [tasks])
  const { active, latest, pastCount } = log
  // Must stay above the early return, because hooks have to run on every render and because that
  // return still needs the transcript.
  const hosted = useHostedTranscript(tasks)
  // Past runs that didn't fit into the list. With 2 started and 10 past runs, 3 of the 5 rows are
  // left, so 7 are hidden.
  const hiddenCount = pastCount - latest.length
  // An open transcript stays open when the list becomes empty.
  if (!hasChildren && active.length + pastCount === 0) return hosted.transcript

  // The second entry is false when nothing is hidden. It is filtered out before the join, so that
  // no separator is left over.
  const historyLabel = [
    t(($) => $.execution_log.open_timeline),
    hiddenCount > 0 && t(($) => $.execution_log.more_runs, { count: hiddenCount }),
  ]
  // Shared by started, single queued and grouped queued runs, so that all get the same props. With
  // sub-issues included, a run can belong to another issue, so its own issue_id comes first and
  // the section's is the fallback.
  const row = (task: AgentTask) => (
    <ActiveTaskRow
      key={task.id}
      task={task}
      issueId={task.issue_id || issueId}
      showIssue={includeChildren}
      onTranscriptOpenChange={(isOpen, fromKeyboard) => hosted.onOpenChange(task, isOpen, fromKeyboard)}
    />
  )
  // The order of the branches below the active runs matters. While the first load is pending or
  // has failed, `tasks` is empty, and `every` is true for an empty array, so checking for deferred
  // tasks first would claim that there are no runs. isLoadingError is only true for a failed first
  // load, so a failed refetch keeps the rows. Without sub-issues, these three cases have already
  // left through the early return.
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.execution_log.section)}
        open={open}
        onOpenChange={setOpen}
        count={active.length + pastCount}
        countWhenOpen={hiddenCount > 0}
        status={<HeaderStatus tasks={tasks} readAt={dataUpdatedAt} activeCount={open ? 0 : active.length} />}
        actions={
          <IconButton
            size="icon-xs"
            label={historyLabel.filter(Boolean).join(' · ')}
            onClick={() => setHistoryOpen(true)}
          >
            <Maximize2 />
          </IconButton>
        }
      />
      <IssueSidebarCollapsible open={open} className="px-3">
        {active.length > 0 && (
          <div
            role="region"
            aria-label={t(($) => $.runs_timeline.count_active, { count: active.length })}
            // Focusable, so that it can be scrolled by keyboard.
            // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
            tabIndex={0}
            className="focus-inset max-h-48 overflow-y-auto rounded-sm"
          >
            {log.started.map(row)}
            {log.isQueueGrouped ? <QueuedTasksGroup tasks={log.queued}>{row}</QueuedTasksGroup> : log.queued.map(row)}
          </div>
        )}
        {hasChildren && (
          <div className="flex h-7 items-center justify-between gap-2 px-2 text-caption text-faint-foreground">
            {t(($) => $.execution_log.latest)}
            <label className="flex items-center gap-1.5">
              <Checkbox checked={isSubtree} onCheckedChange={setSubtree} className="size-3.5" />
              {t(($) => $.execution_log.include_children)}
            </label>
          </div>
        )}
        {query.isPending ? (
          <LogSkeleton />
        ) : query.isLoadingError ? (
          <Button
            variant="ghost"
            size="sm"
            className="font-normal text-destructive"
            onClick={() => void query.refetch()}
          >
            {t(($) => $.execution_log.load_failed_retry)}
          </Button>
        ) : tasks.every(({ status }) => status === 'deferred') ? (
          <p className="px-2 py-1.5 text-label font-normal text-faint-foreground">{t(($) => $.execution_log.empty)}</p>
        ) : (
          latest.map((task) => (
            <PastRow
              key={task.id}
              task={task}
              showIssue={includeChildren}
              onOpenTranscript={(items, fromKeyboard) => hosted.onOpenTranscript(task, items, fromKeyboard)}
            />
          ))
        )}
      </IssueSidebarCollapsible>
      {isHistoryOpen !== undefined && (
        <IssueRunsDialog
          open={isHistoryOpen}
          onOpenChange={setHistoryOpen}
          issueId={issueId}
          identifier={identifier}
          issueTitle={issueTitle}
          hasChildren={hasChildren}
          includeDescendants={includeChildren}
        />
      )}
      {hosted.transcript}
    </section>
  )
}

interface HeaderStatusProps {
  tasks: readonly AgentTask[]
  /**
   * Time of the last successful fetch of the runs in epoch milliseconds, 0 before the first one.
   */
  readAt: number
  /** 0 while the section is open, because the runs are visible then. */
  activeCount: number
}

/**
 * Shows the number of active runs if it gets one, otherwise the total spend, or nothing.
 */
function HeaderStatus({ tasks, readAt, activeCount }: HeaderStatusProps) {
  const { t } = useT('issues')
  const formatSpend = useFormatSpend()
  // Called before the first return, because activeCount changes when the section is opened or
  // closed and the hooks must stay the same.
  const { pricedCount, totalCost, totalCredits } = useRunTimeline(tasks, readAt)
  if (activeCount > 0)
    return (
      <span className="flex items-center gap-1.5 text-caption text-info">
        <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-info motion-reduce:animate-none" />
        {t(($) => $.runs_timeline.count_active, { count: activeCount })}
      </span>
    )
  // Without any priced run, a total would look like a real amount of zero.
  if (pricedCount === 0) return null
  const spend = formatSpend({ cost: totalCost, credits: totalCredits })
  return (
    <span
      title={`${t(($) => $.runs_timeline.stat_spent)}: ${spend}`}
      className="min-w-0 shrink-9999 truncate text-caption text-muted-foreground tabular-nums"
    >
      {spend}
    </span>
  )
}

/**
 * Placeholder for the first load. The bars contain no text, so the status role and its label tell
 * screen readers what is going on.
 */
function LogSkeleton() {
  const { t } = useT('issues')
  return (
    <div role="status" aria-label={t(($) => $.execution_log.loading)} className="flex flex-col gap-3 px-2 py-2">
      <Skeleton className="h-4 w-4/5" />
      <Skeleton className="h-4 w-3/5" />
    </div>
  )
}
