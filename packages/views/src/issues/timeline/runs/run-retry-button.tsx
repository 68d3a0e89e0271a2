import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RotateCw } from 'lucide-react'
import { useRetryRun } from '../../../runs/use-retry-run.ts'

/** Has the agent try once more. */
export function RunRetryButton({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const { retry, isPending } = useRetryRun(task.issue_id, task.id)
  return (
    <Button
      variant="ghost"
      size="xs"
      loading={isPending}
      aria-label={t(($) => $.execution_log.retry_task_aria)}
      onClick={retry}
    >
      <RotateCw size={14} />
      {t(($) => $.execution_log.retry_task_tooltip)}
    </Button>
  )
}
