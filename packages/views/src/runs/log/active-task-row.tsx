/*
 * Shows an active run in the log, with its trigger, its status or elapsed time, and buttons for
 * the transcript and for stopping it. The shared parts of `log-row.tsx` supply the frame, and
 * `useStopRun` supplies the whole stop flow, including a dialog that the row has to render. With
 * `onJump`, the description becomes a button; without it, it is plain text.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Square } from 'lucide-react'
import { activeSince, formatDuration, useActivityNow } from '../activity/elapsed-time.ts'
import { useStatusLabel, useTriggerText } from '../run-labels.ts'
import { RunTriggerLabel } from '../run-trigger-label.tsx'
import { TranscriptButton } from '../transcript/transcript-button.tsx'
import { useStopRun } from '../use-stop-run.tsx'
import { LogRowActions, RowShell, RowStatus, TaskCommentCoverage } from './log-row.tsx'

/**
 * Statuses that are not listed give undefined, so their text keeps the colour it inherits.
 */
const STATUS_TONE: Partial<Record<AgentTask['status'], string>> = {
  running: 'text-info',
  dispatched: 'text-info',
  waiting_local_directory: 'text-warning',
}

interface ActiveTaskRowProps {
  /**
   * Passed separately from the task and handed to `useStopRun` as it is. In a list that mixes
   * issues, it has to be the run's own issue.
   */
  task: AgentTask
  /** The issue of the run, which is needed to stop it. */
  issueId: string
  showIssue?: boolean
  /** Scrolls to the run in the issue's timeline. */
  onJump?: (() => void) | undefined
  /** For lists that show the transcript themselves, because a row disappears when its run ends. */
  onTranscriptOpenChange?: ((open: boolean, fromKeyboard: boolean) => void) | undefined
}

/** One active run. */
export function ActiveTaskRow({
  task,
  issueId,
  showIssue = false,
  onJump,
  onTranscriptOpenChange,
}: ActiveTaskRowProps) {
  const { t } = useT('issues')
  const trigger = useTriggerText(task)
  const status = useStatusLabel(task.status)
  // Decides between elapsed time and status text. It also marks the transcript as live, whereas a
  // dispatched run gets the transcript button without that mark.
  const isRunning = task.status === 'running'
  // The hook is told whether the run is running because `now` is used only for the elapsed time of
  // such a run.
  const now = useActivityNow(isRunning)
  // Guests get the same row without the stop button.
  const isGuest = useIsGuest(useWorkspaceId())
  // `ask` is the click handler of the button, and `dialog` must stay in the output for the
  // question to appear. `isStopping` disables the button, so that a second click can't stop the
  // run again in the meantime.
  const { isStopping, ask, dialog } = useStopRun(task, issueId)
  const stopLabel = t(($) => $.execution_log.cancel_task_tooltip)
  // Built once, so that the button and the plain variant below have the same content.
  const about = (
    <>
      <RunTriggerLabel task={task} fallback={trigger} render={(label) => <span className="truncate">{label}</span>} />
      <TaskCommentCoverage task={task} />
    </>
  )
  const aboutClass = 'flex min-w-0 flex-1 items-baseline gap-2 text-left'
  return (
    <RowShell task={task} showIssue={showIssue}>
      {onJump ? (
        <button type="button" onClick={onJump} className={cn(aboutClass, 'rounded-xs hover:text-brand')}>
          {about}
          <span className="sr-only">{t(($) => $.execution_log.jump_to_run)}</span>
        </button>
      ) : (
        <span className={aboutClass}>{about}</span>
      )}
      <RowStatus title={status}>
        <span className={STATUS_TONE[task.status]}>
          {isRunning ? (
            <>
              {formatDuration(activeSince(task), now)}
              <span className="sr-only">{status}</span>
            </>
          ) : (
            status
          )}
        </span>
      </RowStatus>
      <LogRowActions>
        {(isRunning || task.status === 'dispatched') && (
          <TranscriptButton
            task={task}
            agentName=""
            isLive={isRunning}
            title={t(($) => $.execution_log.transcript_tooltip)}
            {...(onTranscriptOpenChange && { onOpenChange: onTranscriptOpenChange })}
          />
        )}
        {!isGuest && (
          <DeferredTooltip
            content={stopLabel}
            trigger={
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={t(($) => $.execution_log.cancel_task_aria)}
                disabled={isStopping}
                loading={isStopping}
                className="text-destructive"
                onClick={ask}
              >
                <Square fill="currentColor" className="size-2.5" />
              </Button>
            }
          />
        )}
      </LogRowActions>
      {dialog}
    </RowShell>
  )
}
