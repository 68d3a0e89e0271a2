import { useCancelIssueRun } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Square } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { TerminateTaskConfirmDialog } from '../../actions/terminate-task-confirm-dialog.tsx'

export function RunStopControl({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const { mutate: cancel, isPending, isSuccess } = useCancelIssueRun(task.issue_id)
  /** Nothing until somebody wants to stop it. */
  const [isAsking, setAsking] = useState<boolean>()
  const isStopping = isPending || isSuccess
  return (
    <>
      <Button variant="ghost" size="xs" loading={isStopping} onClick={() => setAsking(true)}>
        <Square size={10} fill="currentColor" />
        {isStopping ? t(($) => $.inline_run.stopping) : t(($) => $.inline_run.stop)}
      </Button>
      {isAsking !== undefined && (
        <TerminateTaskConfirmDialog
          open={isAsking}
          onOpenChange={setAsking}
          showRunningNote={task.status !== 'queued'}
          onConfirm={() => cancel(task.id, { onError: () => toast.error(t(($) => $.execution_log.cancel_failed)) })}
        />
      )}
    </>
  )
}
