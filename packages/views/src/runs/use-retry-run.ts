import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useRerunIssue } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { toast } from 'sonner'

/** Only failed and cancelled runs can be retried. */
export const canRetryRun = ({ status, issue_id }: Pick<AgentTask, 'status' | 'issue_id'>): boolean =>
  issue_id !== '' && (status === 'failed' || status === 'cancelled')

interface RunRetry {
  /** Starts the run again. */
  retry: () => void
  isPending: boolean
}

/** Retries a run of an issue. The lists receive the new run through realtime events. */
export function useRetryRun(issueId: string, taskId: string): RunRetry {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync, isPending } = useRerunIssue(issueId)
  const retry = () => {
    void mutateAsync(taskId).catch((error: unknown) =>
      toast.error(
        errorCode(error) === 'invocation_not_allowed'
          ? t(($) => $.execution_log.retry_blocked)
          : failureText(
              error,
              t(($) => $.execution_log.retry_failed),
            ),
      ),
    )
  }
  return { retry, isPending }
}
