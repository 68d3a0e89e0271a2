/*
 * Asks the owner to accept the consequences before access to a runtime is restricted. It opens
 * with a plan that the server already supplied when it refused a plain update, and useReviewedPlan
 * holds that plan along with the tick. Confirming sends the ids from the plan on screen as the
 * expected state. If the error contains another plan, the dialog shows it with a notice and clears
 * the tick; success shows a toast, and other errors go on to Confirm.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  parseRuntimeAccessRevocationPlan,
  type RuntimeAccessRevocationPlan,
} from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { useRevokeRuntimeWorkspaceAccess } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Alert, AlertDescription } from '@quorvel/ui/components/alert.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert } from 'lucide-react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { AcceptPlanCheckbox } from './accept-plan-checkbox.tsx'
import { useReviewedPlan } from './use-reviewed-plan.ts'

interface RevokeRuntimeAccessDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  runtime: AgentRuntime
  wsId: string
  /**
   * The plan the dialog starts with. A plan with different content restarts the review while the
   * dialog is open.
   */
  initialPlan: RuntimeAccessRevocationPlan
  /** Ids of the members who keep access to the runtime. */
  sharedWith: readonly string[]
}

/** Confirms that access to a runtime will be restricted. Lists the agents and runs that would lose the runtime. */
export function RevokeRuntimeAccessDialog({
  open,
  onOpenChange,
  runtime,
  wsId,
  initialPlan,
  sharedWith,
}: RevokeRuntimeAccessDialogProps) {
  const { t } = useT('runtimes')
  const { mutateAsync: revoke } = useRevokeRuntimeWorkspaceAccess(wsId)
  // A plan that arrives through submit replaces the shown plan but not the remembered initial one,
  // so rendering again with the same initialPlan does not bring the old plan back.
  const { plan, isAccepted, notice, accept, submit } = useReviewedPlan(open, initialPlan)
  // Taken from the current plan, so the description and the checkbox text change together with the
  // list. With 2 agents and 3 active tasks this is { count: 2, taskCount: 3 }.
  const counts = { count: plan.agents.length, taskCount: plan.activeTaskIds.length }

  async function confirm() {
    // The closure sends exactly the agents and tasks the user has seen and accepted. Reading them
    // from initialPlan instead would repeat the outdated ids after a plan change.
    const isDone = await submit(
      () =>
        revoke({
          runtimeId: runtime.id,
          expectedNonownerAgentIds: plan.agents.map(({ id }) => id),
          expectedTaskIds: plan.activeTaskIds,
          sharedWith,
        }),
      (error) => {
        // Without a plan in the error this yields a falsy value, which makes submit rethrow.
        // Otherwise submit stores plan and notice and resolves to false.
        const changed = parseRuntimeAccessRevocationPlan(error)
        return changed && { plan: changed, notice: t(($) => $.detail.visibility_revoke_dialog.plan_changed) }
      },
    )
    if (isDone) toast.success(t(($) => $.detail.visibility_revoke_dialog.toast_success))
    return isDone
  }

  // Unlike the dialog for deletion, this one requires the tick for every plan. A plan with no
  // agents but with active tasks hides the list, yet the checkbox still has to be ticked.
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.detail.visibility_revoke_dialog.title)}
      description={t(($) => $.detail.visibility_revoke_dialog.description, {
        name: runtimeDisplayLabel(runtime),
        ...counts,
      })}
      cancelLabel={t(($) => $.detail.visibility_revoke_dialog.cancel)}
      confirmLabel={t(($) => $.detail.visibility_revoke_dialog.confirm)}
      busyLabel={t(($) => $.detail.visibility_revoke_dialog.submitting)}
      destructive
      disabled={!isAccepted}
      failure={t(($) => $.detail.visibility_revoke_dialog.toast_failed)}
      onConfirm={confirm}
    >
      <Alert variant="destructive">
        <TriangleAlert size={16} />
        <AlertDescription>{t(($) => $.detail.visibility_revoke_dialog.warning)}</AlertDescription>
      </Alert>
      {notice && <Notice tone="warning">{notice}</Notice>}
      {plan.agents.length > 0 && (
        <ul className="max-h-40 overflow-y-auto rounded-card border border-surface-border px-3 py-1.5">
          {plan.agents.map(({ id, name }) => (
            <li key={id} className="truncate py-1">
              {name}
            </li>
          ))}
        </ul>
      )}
      <AcceptPlanCheckbox checked={isAccepted} onChange={accept}>
        {t(($) => $.detail.visibility_revoke_dialog.checkbox, counts)}
      </AcceptPlanCheckbox>
    </Confirm>
  )
}
