import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useCancelDocTaskRun } from '@quorvel/core/docs/doc-mutations.ts'
import { isActiveDocRun } from '@quorvel/core/docs/doc-threads.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { CircleAlert } from 'lucide-react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { useStatusLabel } from '../../runs/run-labels.ts'
import { useStatusReason } from '../../runs/run-reason-labels.ts'
import { redactSecrets } from '../../runs/transcript/redact-secrets.ts'
import { useStopRunBy } from '../../runs/use-stop-run.tsx'

/** Shows an agent's unfinished or failed run in a discussion. */
export function DocThreadRun({ docId, run }: { docId: string; run: AgentTask }) {
  const { t } = useT('docs')
  const { t: ofIssues } = useT('issues')
  const { getActorName } = useActorName()
  const status = useStatusLabel(run.status)
  const reason = useStatusReason(run)
  const { isStopping, ask, dialog } = useStopRunBy(run, useCancelDocTaskRun(docId))
  const isActive = isActiveDocRun(run)
  const label =
    run.status === 'deferred' ? t(($) => $.comments.run_waiting_retry) : isActive ? status : (reason ?? status)
  const error = isActive ? '' : redactSecrets((run.error ?? '').trim())
  return (
    <div data-doc-run={run.id} className="flex h-7 items-center gap-2 text-caption text-muted-foreground">
      <ActorMark actorType="agent" actorId={run.agent_id} size="sm" />
      <span className="max-w-28 truncate text-label text-foreground">{getActorName('agent', run.agent_id)}</span>
      <TooltipHint
        label={
          error &&
          error !== label && (
            <span className="flex max-w-80 flex-col gap-1">
              {label}
              <span className="font-mono wrap-anywhere">{error}</span>
            </span>
          )
        }
      >
        <span role="status" className="flex min-w-0 items-center gap-1.5">
          {isActive ? (
            <Spinner className="size-3.5" waiting={run.status !== 'running'} />
          ) : (
            <CircleAlert size={14} aria-hidden className="flex-none text-destructive" />
          )}
          <span className="truncate">{label}</span>
        </span>
      </TooltipHint>
      {isActive && run.can_cancel && (
        <Button
          variant="ghost"
          size="xs"
          className="ml-auto"
          loading={isStopping}
          disabled={isStopping}
          onClick={(event) => {
            event.stopPropagation()
            ask()
          }}
        >
          {isStopping ? ofIssues(($) => $.inline_run.stopping) : ofIssues(($) => $.inline_run.stop)}
        </Button>
      )}
      {dialog}
    </div>
  )
}
