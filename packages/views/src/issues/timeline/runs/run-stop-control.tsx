import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Square } from 'lucide-react'
import { useStopRun } from '../../../runs/use-stop-run.tsx'

export function RunStopControl({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const { isStopping, ask, dialog } = useStopRun(task, task.issue_id)
  return (
    <>
      <Button variant="ghost" size="xs" loading={isStopping} onClick={ask}>
        <Square size={10} fill="currentColor" />
        {isStopping ? t(($) => $.inline_run.stopping) : t(($) => $.inline_run.stop)}
      </Button>
      {dialog}
    </>
  )
}
