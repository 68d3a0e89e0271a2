/*
 * Draws the run history of an autopilot as rows of one fixed height. The runs are split by status,
 * and both parts go through the same windowed list, the skipped ones only after their group was
 * opened. A run with an issue becomes a link to it. Any other run is a plain row, which offers a
 * transcript if there is a task, and a stop button while that task is running. The agent's id and
 * name are handed down through all levels, because the transcript needs them.
 */
import type { AutopilotRun } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useStopAutopilotRun } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useIssueRouteRef } from '@quorvel/core/issues/refs/cached-issue.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Ban, ChevronRight, Square } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { TranscriptButton } from '../../runs/transcript/transcript-button.tsx'
import { usePageRows } from '../../windowing/use-page-rows.ts'
import { knownRunStatus, runVisual, AutopilotStatusIcon, useAutopilotWords } from '../autopilot-display.tsx'
import { WebhookPayloadSlot } from '../webhooks/webhook-payload-preview.tsx'

interface RunOwner {
  /** The id of the agent that the autopilot is assigned to. */
  agentId: string
  agentName: string
}

interface RunHistoryListProps extends RunOwner {
  runs: readonly AutopilotRun[]
  /**
   * Only one of the conditions for the stop button. The run must also be running, have a task and
   * have no issue.
   */
  canStop: boolean
}

/** Lists the runs of an autopilot, newest first. Skipped ones are collapsed into a group at the end. */
export function RunHistoryList({ runs, canStop, ...owner }: RunHistoryListProps) {
  // Nothing here sorts. `filter` keeps the order it is given, so `runs` must already arrive with
  // the newest first.
  const skipped = runs.filter(({ status }) => status === 'skipped')
  const others = runs.filter(({ status }) => status !== 'skipped')
  return (
    <ObjectSectionCard>
      {others.length > 0 && <RunRows runs={others} canStop={canStop} {...owner} />}
      {skipped.length > 0 && <SkippedRunsGroup runs={skipped} {...owner} />}
    </ObjectSectionCard>
  )
}

/** Only renders the visible rows, because an autopilot that runs every hour has thousands of runs. */
function RunRows({ runs, ...row }: RunHistoryListProps) {
  // Kept in state instead of a ref, so that attaching the element causes another render and
  // `usePageRows` receives it. It is null during the first render.
  const [list, setList] = useState<HTMLElement | null>(null)
  const [from, to] = usePageRows(list, runs.length, ROW_HEIGHT)
  // The padding stands in for the rows that aren't rendered, which keeps the total height
  // constant. With 1000 runs, `from` 100 and `to` 130, it is 3600 px above and 31320 px below;
  // with 30 rows of 36 px that makes 36000 px, the same as 1000 rows.
  return (
    <div
      ref={setList}
      className="[&>:first-child]:rounded-t-[inherit] [&>:last-child]:rounded-b-[inherit] [&>:not(:last-child)]:border-b"
      style={{ paddingTop: from * ROW_HEIGHT, paddingBottom: (runs.length - to) * ROW_HEIGHT }}
    >
      {runs.slice(from, to).map((run) => (
        <RunRow key={run.id} run={run} {...row} />
      ))}
    </div>
  )
}

/** The height of `rowClass` in pixels. */
const ROW_HEIGHT = 36
/**
 * `h-9` has to match `ROW_HEIGHT`. If only one of them changes, the padding no longer fits the
 * rows and the list shifts while scrolling.
 */
const rowClass = 'flex h-9 min-w-0 items-center gap-3 px-3 text-label font-normal'
/**
 * The fixed width and equally wide digits align the times of all rows, including the header of the
 * skipped group.
 */
const timeClass = 'w-38 flex-none truncate text-caption text-muted-foreground tabular-nums'

function useRunTime() {
  const locale = useLocale()
  // `||` also falls back to the creation time if `triggered_at` is an empty string.
  return ({ triggered_at, created_at }: AutopilotRun) => formatInTimeZone(triggered_at || created_at, null, locale)
}

/** Returns the task behind a run with the fields that the transcript needs. */
function taskOf(run: AutopilotRun, taskId: string, agentId: string): AgentTask {
  const { status, triggered_at, completed_at, failure_reason, created_at } = run
  // A status that isn't listed here becomes 'queued', for example 'skipped'. The fields with an
  // empty string, 0 or null aren't read from the run. `issue_id` can be one of them, because
  // `RunRow` only gets here for runs without an issue.
  return {
    id: taskId,
    agent_id: agentId,
    runtime_id: '',
    issue_id: '',
    status: status === 'running' || status === 'completed' || status === 'failed' ? status : 'queued',
    priority: 0,
    dispatched_at: null,
    started_at: triggered_at,
    completed_at,
    result: null,
    error: failure_reason,
    created_at,
  }
}

function RunRow({ run, agentId, agentName, canStop }: RunOwner & { run: AutopilotRun; canStop: boolean }) {
  const { t } = useT('autopilots')
  const words = useAutopilotWords()
  const timeOf = useRunTime()
  const { id, autopilot_id, task_id, issue_id, failure_reason, source } = run
  // The label, the icon and the check for a running run all use this value, while `taskOf` reads
  // the status of the run itself.
  const status = knownRunStatus(run.status)
  const label = words.runStatus(status)
  const isRunning = status === 'running'
  // An issue wins over a failure reason, and the status label is the last resort. A failed run
  // with an issue therefore shows the link text, and not in red.
  const text = issue_id ? t(($) => $.run.issue_linked) : failure_reason || label
  // Shared by both kinds of row, so their columns stay the same.
  const facts = (
    <>
      <DeferredTooltip
        content={label}
        trigger={
          <span role="img" aria-label={label} className="flex-none">
            <AutopilotStatusIcon visual={runVisual(status)} />
          </span>
        }
      />
      <span className={timeClass}>{timeOf(run)}</span>
      <TruncatedTooltip content={text}>
        <span className={cn('min-w-0 flex-1 truncate', !issue_id && failure_reason && 'text-destructive')}>{text}</span>
      </TruncatedTooltip>
      {source && (
        <span className="flex-none text-caption text-muted-foreground">
          {t(($) => $.run_source[source], { defaultValue: source })}
        </span>
      )}
    </>
  )
  // Returns before the transcript and the stop button, so a run with an issue has neither of them.
  if (issue_id) return <IssueRunRow issueId={issue_id}>{facts}</IssueRunRow>
  return (
    <div className={rowClass}>
      {facts}
      {task_id && (
        <span className="-mr-1.5 flex flex-none items-center">
          <TranscriptButton
            task={taskOf(run, task_id, agentId)}
            agentName={agentName}
            isLive={isRunning}
            title={t(($) => $.run.view_log)}
            headerSlot={source === 'webhook' && <WebhookPayloadSlot autopilotId={autopilot_id} runId={id} />}
          />
          {canStop && isRunning && <StopRunButton autopilotId={autopilot_id} taskId={task_id} />}
        </span>
      )}
    </div>
  )
}

/**
 * A component of its own, so that the hook that looks up the issue's route only runs for rows that
 * have an issue.
 */
function IssueRunRow({ issueId, children }: { issueId: string; children: ReactNode }) {
  const paths = useWorkspacePaths()
  const routeRef = useIssueRouteRef(useWorkspaceId(), issueId)
  return (
    <AppLink href={paths.issueDetail(routeRef)} className={cn(rowClass, 'focus-inset hover:bg-surface-hover')}>
      {children}
    </AppLink>
  )
}

function StopRunButton({ autopilotId, taskId }: { autopilotId: string; taskId: string }) {
  const { t } = useT('autopilots')
  const report = useReportedChange()
  const { mutateAsync: stop, isPending, isSuccess } = useStopAutopilotRun()
  // Stays busy after the request has succeeded, until the run was refetched and this button disappears.
  const isStopping = isPending || isSuccess
  // If the request fails, `isPending` and `isSuccess` are both false again, so the button can be
  // pressed once more.
  const press = () =>
    void report(
      () => stop({ autopilotId, taskId }),
      t(($) => $.run.stop_failed),
    )
  return (
    <IconButton
      size="icon-xs"
      label={t(($) => $.run.stop)}
      disabled={isStopping}
      aria-busy={isStopping || undefined}
      onClick={press}
    >
      {isStopping ? <Spinner /> : <Square className="size-3 fill-current" />}
    </IconButton>
  )
}

/**
 * `runs` must not be empty, because the header shows the time of the first one, which is the
 * latest. `RunHistoryList` checks this before rendering the group.
 */
function SkippedRunsGroup({ runs, ...owner }: RunOwner & { runs: readonly AutopilotRun[] }) {
  const { t } = useT('autopilots')
  const timeOf = useRunTime()
  // Only referenced while the group is open, since the element with this id doesn't exist
  // otherwise.
  const contentId = useId()
  // Starts closed, and the rows are only mounted once it is open. Until then the group costs one
  // row, however many runs it holds.
  const [isOpen, setOpen] = useState(false)
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? contentId : undefined}
        onClick={() => setOpen(!isOpen)}
        className={cn(rowClass, 'w-full rounded-[inherit] focus-inset text-left hover:bg-surface-hover')}
      >
        <ChevronRight
          size={16}
          aria-hidden
          className={cn(
            'flex-none text-muted-foreground transition-[rotate] motion-reduce:transition-none',
            isOpen && 'rotate-90',
          )}
        />
        <span className={timeClass}>{timeOf(runs[0]!)}</span>
        <span className="min-w-0 flex-1 truncate text-muted-foreground">
          {t(($) => $.run.skipped_group.label)}
          {' · '}
          {t(($) => $.run.skipped_group.summary, { count: runs.length })}
        </span>
        <Ban size={16} aria-hidden className="flex-none text-muted-foreground" />
      </button>
      {isOpen && (
        <div id={contentId} className="border-t">
          <RunRows runs={runs} canStop={false} {...owner} />
        </div>
      )}
    </div>
  )
}
