import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Square } from 'lucide-react'
import { useStopRun } from '../../../runs/use-stop-run.tsx'

export function RunStopControl({ task }: { task: AgentTask }) {
  const { t } = useT('issues')
  const isGuest = useIsGuest(useWorkspaceId())
  const { isStopping, ask, dialog } = useStopRun(task, task.issue_id)
  // Guests can neither start nor stop agents.
  if (isGuest) return null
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
