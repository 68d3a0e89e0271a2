import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { selectIssueTasks } from '@quorvel/core/agents/issue-tasks.ts'
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useCancelIssueRun } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Square } from 'lucide-react'
import { useCallback, useState } from 'react'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { TerminateTaskConfirmDialog } from '../actions/terminate-task-confirm-dialog.tsx'

interface StopRunItemsProps {
  issueId: string
  primitives: MenuPrimitives
  onStopRun: (task: AgentTask) => void
}

/** One item for each running agent, because several can work on an issue at once. */
export function StopRunItems({ issueId, primitives: { Item, Separator }, onStopRun }: StopRunItemsProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { data: running = [] } = useQuery({
    ...agentTaskSnapshotOptions(useWorkspaceId()),
    select: useCallback((tasks: AgentTask[]) => selectIssueTasks(tasks, issueId).running, [issueId]),
  })
  if (running.length === 0) return null
  return (
    <>
      <Separator />
      {running.map((task) => (
        <Item key={task.id} variant="destructive" onClick={() => onStopRun(task)}>
          <Square />
          {t(($) => $.actions.stop_agent_run, { name: getActorName('agent', task.agent_id) })}
        </Item>
      ))}
    </>
  )
}

interface StopRunConfirmDialogProps {
  issueId: string
  task: AgentTask
  /** Called after the exit animation. */
  onClose: () => void
}

/** Asks before it stops a run that was chosen in a menu. */
export function StopRunConfirmDialog({ issueId, task, onClose }: StopRunConfirmDialogProps) {
  const { t } = useT('issues')
  const report = useReportedChange()
  const { mutateAsync: cancel } = useCancelIssueRun(issueId)
  const [open, setOpen] = useState(true)
  // The dialog has unmounted when the response arrives, so a callback of `mutate` would never run.
  const stop = async () => {
    await report(
      () => cancel(task.id),
      t(($) => $.execution_log.cancel_failed),
    )
  }
  return (
    <TerminateTaskConfirmDialog
      open={open}
      onOpenChange={setOpen}
      onOpenChangeComplete={(isOpen) => !isOpen && onClose()}
      onConfirm={() => void stop()}
      showRunningNote
    />
  )
}
