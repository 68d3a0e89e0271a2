/*
 * Shows an icon button that retries one run, with the action and its pending state both coming
 * from useRetryRun.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { RotateCcw } from 'lucide-react'
import { useRetryRun } from './use-retry-run.ts'

/** Button that retries a failed or cancelled run. Render it only if `canRetryRun` is true. */
export function RetryRunButton({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  // The button is disabled while a retry is pending, so that a second click can't start another
  // one. It contains only an icon, so it needs the aria-label in addition to the tooltip.
  const { retry, isPending } = useRetryRun(task.issue_id, task.id)
  return (
    <DeferredTooltip
      content={t(($) => $.execution_log.retry_task_tooltip)}
      trigger={
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={t(($) => $.execution_log.retry_task_aria)}
          disabled={isPending}
          loading={isPending}
          onClick={retry}
        >
          <RotateCcw />
        </Button>
      }
    />
  )
}
