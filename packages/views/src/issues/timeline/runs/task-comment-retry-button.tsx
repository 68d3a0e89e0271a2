import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RotateCw } from 'lucide-react'
import { useRetryRun } from '../../../runs/use-retry-run.ts'

interface TaskCommentRetryButtonProps {
  issueId: string
  taskId: string
  variant?: 'outline' | 'ghost'
}

export function TaskCommentRetryButton({ issueId, taskId, variant = 'outline' }: TaskCommentRetryButtonProps) {
  const { t } = useT('issues')
  const isGuest = useIsGuest(useWorkspaceId())
  const { retry, isPending } = useRetryRun(issueId, taskId)
  // Guests can neither start nor stop agents.
  if (isGuest) return null
  return (
    <Button
      variant={variant}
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
