import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useRerunIssue } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RotateCw } from 'lucide-react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'

/** Has the agent try once more. */
export function RunRetryButton({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const { mutate: rerun, isPending } = useRerunIssue(task.issue_id)
  const onError = (error: unknown) =>
    toast.error(
      errorCode(error) === 'invocation_not_allowed'
        ? t(($) => $.execution_log.retry_blocked)
        : failureText(
            error,
            t(($) => $.execution_log.retry_failed),
          ),
    )
  return (
    <Button
      variant="ghost"
      size="xs"
      loading={isPending}
      aria-label={t(($) => $.execution_log.retry_task_aria)}
      onClick={() => rerun(task.id, { onError })}
    >
      <RotateCw size={14} />
      {t(($) => $.execution_log.retry_task_tooltip)}
    </Button>
  )
}
