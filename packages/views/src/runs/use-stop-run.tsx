import { useCancelIssueRun } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useState, type ReactNode } from 'react'
import { TerminateTaskConfirmDialog } from '../issues/actions/terminate-task-confirm-dialog.tsx'
import { useReportedChange } from '../platform/use-reported-change.ts'

interface RunStop {
  /** True from the confirmation until the run disappears from the list, or the request fails. */
  isStopping: boolean
  /** Opens the confirmation dialog. */
  ask: () => void
  /** The confirmation dialog. Render it next to the button. */
  dialog: ReactNode
}

/** Stops a run of an issue. A realtime event removes it from the lists. */
export const useStopRun = (task: AgentTask, issueId: string): RunStop => useStopRunBy(task, useCancelIssueRun(issueId))

interface Cancellation {
  mutateAsync: (taskId: string) => Promise<unknown>
  isPending: boolean
  isSuccess: boolean
}

/** `cancellation` is the mutation that stops the run. */
export function useStopRunBy(task: AgentTask, { mutateAsync: cancel, isPending, isSuccess }: Cancellation): RunStop {
  const { t } = useT('issues')
  const report = useReportedChange()
  /** Whether the confirmation dialog is open. Undefined until it is first opened, so that it isn't mounted before. */
  const [isAsking, setAsking] = useState<boolean>()
  const isStopping = isPending || isSuccess
  const stop = () => {
    if (isStopping) return
    void report(
      () => cancel(task.id),
      t(($) => $.execution_log.cancel_failed),
    )
  }
  return {
    isStopping,
    ask: () => !isStopping && setAsking(true),
    dialog: isAsking !== undefined && (
      <TerminateTaskConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        showRunningNote={task.status !== 'queued'}
        onConfirm={stop}
      />
    ),
  }
}
