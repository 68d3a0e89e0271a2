import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { isActiveCommentRun, type CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { redactSecrets } from '../../../runs/transcript/redact-secrets.ts'
import { RunElapsed } from './run-elapsed.tsx'
import { RunStopControl } from './run-stop-control.tsx'
import { RunRetryButton } from './run-retry-button.tsx'

interface InlineCommentRunProps {
  run: CommentRun
  /** What the run answers, where it isn't what stands above. */
  replyTo?: ReactNode
}

/** An agent at work, where its answer will stand. */
// placeholder: the steps of the run, and the way to its transcript
export function InlineCommentRun({ run: { task }, replyTo }: InlineCommentRunProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const isActive = isActiveCommentRun(task)
  const isRunning = task.status === 'running' || task.status === 'dispatched'
  return (
    <div data-run-id={task.id} data-run-slot-id={task.id} data-run-comment-id={task.id}>
      <div className="flex items-center gap-3">
        <ActorAvatar
          actorType="agent"
          actorId={task.agent_id}
          size="md"
          profileRequiresDirectoryEntry
          enableHoverCard
        />
        <div className="flex h-6 min-w-0 flex-1 items-center gap-2 text-label font-normal">
          <b className="truncate font-semibold">{getActorName('agent', task.agent_id)}</b>
          <span
            role="status"
            data-run-status={task.status}
            className={cn(
              'flex flex-none items-center gap-1.5 font-medium',
              isRunning ? 'text-brand' : task.status === 'failed' ? 'text-destructive' : 'text-muted-foreground',
            )}
          >
            {isActive && <Spinner waiting={!isRunning} className="size-3.5" />}
            {isRunning
              ? t(($) => $.agent_activity.status_running)
              : isActive
                ? t(($) => $.agent_activity.status_queued)
                : task.status === 'failed'
                  ? t(($) => $.inline_run.failed)
                  : t(($) => $.inline_run.cancelled)}
          </span>
          {isActive ? <RunElapsed task={task} /> : null}
          <span className="-mr-2 ml-auto flex-none">
            {isActive && <RunStopControl task={task} />}
            {task.status === 'failed' && <RunRetryButton task={task} />}
          </span>
        </div>
      </div>
      {replyTo}
      {task.status === 'failed' && task.error && (
        <p className="pl-9 text-label font-normal wrap-anywhere text-muted-foreground">{redactSecrets(task.error)}</p>
      )}
    </div>
  )
}
