import { commentSupplementReceipts, isSupplementInFlight } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { useRetryTaskSupplement } from '@quorvel/core/issues/mutations/comments.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import type { SupplementReceipt, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Check, CircleAlert, CornerDownRight, RotateCw } from 'lucide-react'
import { toast } from 'sonner'
import { TERMINAL_STATUSES } from '../../../../runs/run-statuses.ts'
import { useReceiptAgentName } from './use-receipt-agent-name.ts'
import { useResendSteer } from './use-resend-steer.ts'

/** The delivery state of a comment for each running turn that it was sent to. */
export function SteerReceipts({ issueId, entry }: { issueId: string; entry: TimelineEntry }) {
  const receipts = commentSupplementReceipts(entry)
  if (receipts.length === 0) return null
  return (
    <div className="mt-1 flex flex-col gap-1">
      {receipts.map((receipt) => (
        <SteerReceipt key={receipt.task_id} issueId={issueId} entry={entry} receipt={receipt} />
      ))}
    </div>
  )
}

function failureText(reason: string | null | undefined, t: Lookup): string {
  switch (reason) {
    case 'turn_ended':
      return t(($) => $.inline_run.supplement_failure_turn_ended)
    case 'turn_not_started':
      return t(($) => $.inline_run.supplement_failure_turn_not_started)
    case 'provider_rejected':
      return t(($) => $.inline_run.supplement_failure_provider_rejected)
    case 'timeout':
      return t(($) => $.inline_run.supplement_failure_timeout)
    default:
      return t(($) => $.inline_run.supplement_failure_unknown)
  }
}

const line = 'flex min-h-6 flex-wrap items-center gap-1.5 text-caption'

interface SteerReceiptProps {
  issueId: string
  entry: TimelineEntry
  receipt: SupplementReceipt
}

function SteerReceipt({ issueId, entry, receipt }: SteerReceiptProps) {
  const { t } = useT('issues')
  const { name, agentId, task } = useReceiptAgentName(issueId, receipt)
  const { mutateAsync: retry, isPending } = useRetryTaskSupplement(issueId)
  const { resend, state } = useResendSteer(issueId, entry, agentId)
  const hasEnded = task !== undefined && TERMINAL_STATUSES.has(task.status)
  const isInFlight = isSupplementInFlight(receipt)

  if (isInFlight && !hasEnded)
    return (
      <p role="status" className={`${line} text-muted-foreground`}>
        <Spinner className="size-3.5" />
        {t(($) => $.inline_run.steer_waiting, { name })}
      </p>
    )
  if (receipt.status === 'delivered')
    return (
      <p className={`${line} text-muted-foreground`}>
        <Check size={14} aria-hidden className="text-success" />
        {t(($) => $.inline_run.steer_read, { name })}
      </p>
    )
  const reason = isInFlight ? 'turn_ended' : receipt.failure_reason
  return (
    <div role="alert" className={`${line} text-destructive`}>
      <CircleAlert size={14} aria-hidden className="flex-none" />
      {t(($) => $.inline_run.steer_not_received, { name, reason: failureText(reason, t) })}
      {!hasEnded && reason !== 'turn_ended' && (
        <Button
          variant="outline"
          size="xs"
          loading={isPending}
          onClick={() =>
            void retry({ taskId: receipt.task_id, commentId: entry.id }).catch(() =>
              toast.error(t(($) => $.inline_run.supplement_retry_failed)),
            )
          }
        >
          <RotateCw size={12} />
          {t(($) => $.inline_run.supplement_retry)}
        </Button>
      )}
      {state !== 'sent' && (
        <Button variant="outline" size="xs" loading={state === 'sending'} onClick={resend}>
          <CornerDownRight size={12} />
          {t(($) => $.inline_run.steer_resend)}
        </Button>
      )}
    </div>
  )
}
