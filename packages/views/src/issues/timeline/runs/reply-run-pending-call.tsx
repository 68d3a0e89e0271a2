import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { formatDuration, useActivityNow } from '../../../runs/activity/elapsed-time.ts'
import { isCallStep, type CallStep, type MessageStep } from '../../../runs/transcript/build-steps.ts'
import { redactSecrets } from '../../../runs/transcript/redact-secrets.ts'
import { traceToolArgSummary } from '../../../runs/transcript/trace-event-text.ts'
import { RunStopControl } from './run-stop-control.tsx'
import { useRunSteps } from './use-run-steps.ts'

const SHOWN_AFTER_MS = 60_000

/** Not necessarily the last step, because agents can make several calls at once. */
const lastPendingCall = (steps: readonly (CallStep | MessageStep)[]): CallStep | undefined =>
  steps.findLast((step): step is CallStep => isCallStep(step) && !step.result)

/** Explains why a run is still running after its reply: a call has not finished, such as a command that awaits a permission. */
export function ReplyRunPendingCall({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const { steps, formatText } = useRunSteps(task, { enabled: true })
  const pending = lastPendingCall(steps)
  const now = useActivityNow(pending !== undefined)
  const startedAt = pending?.startedAt ?? ''
  // Written as a negation, because comparisons with an invalid time are false.
  if (!pending || !(now - Date.parse(startedAt) >= SHOWN_AFTER_MS)) return null
  const step = redactSecrets(traceToolArgSummary(pending.call?.input, { formatText }) || pending.tool)
  const text = t(($) => $.inline_run.reply_pending_call, { step })
  return (
    <div className="mt-1 flex h-7 items-center gap-2 pl-9 text-label font-normal text-muted-foreground">
      <Spinner className="size-3.5" />
      <span role="status" title={text} className="min-w-0 truncate">
        {text}
      </span>
      <span className="flex-none text-caption text-faint-foreground tabular-nums">
        {formatDuration(startedAt, now)}
      </span>
      <span className="-mr-2 ml-auto flex-none">
        <RunStopControl task={task} />
      </span>
    </div>
  )
}
