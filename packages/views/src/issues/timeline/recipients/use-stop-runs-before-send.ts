import { useCancelIssueRun } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'

/** Stops the runs that a comment restarts. Resolves to whether the comment may be sent. */
export function useStopRunsBeforeSend(issueId: string) {
  const { t } = useT('issues')
  const { mutateAsync: stop } = useCancelIssueRun(issueId)
  return async (taskIds: readonly string[]): Promise<boolean> => {
    try {
      await Promise.all(taskIds.map((id) => stop(id)))
      return true
    } catch {
      toast.error(t(($) => $.comment.restart_failed))
      return false
    }
  }
}
