import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useRerunIssue } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { MouseEvent } from 'react'
import { toast } from 'sonner'

/** A run that did its work needs no second one. */
export const canRetryRun = ({ status, issue_id }: Pick<AgentTask, 'status' | 'issue_id'>): boolean =>
  issue_id !== '' && (status === 'failed' || status === 'cancelled')

interface RunRetry {
  /** For the click of a button. */
  retry: (event: MouseEvent) => void
  isPending: boolean
}

/** Starts an issue again from one of its runs. The new run reaches the lists by its realtime events. */
export function useRetryRun(issueId: string, taskId: string): RunRetry {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const { mutate, isPending } = useRerunIssue(issueId)
  const retry = (event: MouseEvent) => {
    // The second click of a double click can come when the request has ended already.
    if (event.detail > 1) return
    mutate(taskId, {
      onError: (error) =>
        toast.error(
          errorCode(error) === 'invocation_not_allowed'
            ? t(($) => $.execution_log.retry_blocked)
            : failureText(
                error,
                t(($) => $.execution_log.retry_failed),
              ),
        ),
    })
  }
  return { retry, isPending }
}
