import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  parseRuntimeAccessRevocationPlan,
  type RuntimeAccessRevocationPlan,
} from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { useRevokeRuntimeWorkspaceAccess } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { Alert, AlertDescription } from '@quorvel/ui/components/alert.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { AcceptPlanCheckbox } from './accept-plan-checkbox.tsx'
import { useReviewedPlan } from './use-reviewed-plan.ts'

interface RevokeRuntimeAccessDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  runtime: AgentRuntime
  wsId: string
  initialPlan: RuntimeAccessRevocationPlan
  /** Ids of the members who keep access to the runtime. */
  sharedWith: readonly string[]
}

/** Confirms that access to a runtime will be restricted. Lists the agents and runs that would lose the runtime. */
export function RevokeRuntimeAccessDialog({ open, onOpenChange, ...props }: RevokeRuntimeAccessDialogProps) {
  const [isBusy, setBusy] = useState(false)
  return (
    <AlertDialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <AlertDialogContent className="data-[size=default]:sm:max-w-md" onClick={(event) => event.stopPropagation()}>
        {/* Only mounted while the dialog is open, so that each opening starts with the given plan. */}
        <Review {...props} onBusyChange={setBusy} onDone={() => onOpenChange(false)} />
      </AlertDialogContent>
    </AlertDialog>
  )
}

interface ReviewProps extends Omit<RevokeRuntimeAccessDialogProps, 'open' | 'onOpenChange'> {
  onBusyChange: (isBusy: boolean) => void
  onDone: () => void
}

function Review({ runtime, wsId, initialPlan, sharedWith, onBusyChange, onDone }: ReviewProps) {
  const { t } = useT('runtimes')
  const showFailure = useFailureToast()
  const { mutateAsync: revoke } = useRevokeRuntimeWorkspaceAccess(wsId)
  const { plan, isAccepted, notice, isBusy, accept, submit } = useReviewedPlan(initialPlan)
  const counts = { count: plan.agents.length, taskCount: plan.activeTaskIds.length }

  async function confirm() {
    onBusyChange(true)
    const isDone = await submit(
      () =>
        revoke({
          runtimeId: runtime.id,
          expectedNonownerAgentIds: plan.agents.map(({ id }) => id),
          expectedTaskIds: plan.activeTaskIds,
          sharedWith,
        }),
      (error) => {
        const changed = parseRuntimeAccessRevocationPlan(error)
        return changed && { plan: changed, notice: t(($) => $.detail.visibility_revoke_dialog.plan_changed) }
      },
      (error) =>
        showFailure(
          error,
          t(($) => $.detail.visibility_revoke_dialog.toast_failed),
        ),
    )
    onBusyChange(false)
    if (!isDone) return
    onDone()
    toast.success(t(($) => $.detail.visibility_revoke_dialog.toast_success))
  }

  return (
    <>
      <AlertDialogHeader>
        <AlertDialogTitle>{t(($) => $.detail.visibility_revoke_dialog.title)}</AlertDialogTitle>
        <AlertDialogDescription>
          {t(($) => $.detail.visibility_revoke_dialog.description, { name: runtimeDisplayLabel(runtime), ...counts })}
        </AlertDialogDescription>
      </AlertDialogHeader>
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
      <AcceptPlanCheckbox checked={isAccepted} disabled={isBusy} onChange={accept}>
        {t(($) => $.detail.visibility_revoke_dialog.checkbox, counts)}
      </AcceptPlanCheckbox>
      <AlertDialogFooter>
        <AlertDialogCancel disabled={isBusy}>{t(($) => $.detail.visibility_revoke_dialog.cancel)}</AlertDialogCancel>
        <AlertDialogAction variant="destructive" loading={isBusy} disabled={!isAccepted} onClick={() => void confirm()}>
          {isBusy
            ? t(($) => $.detail.visibility_revoke_dialog.submitting)
            : t(($) => $.detail.visibility_revoke_dialog.confirm)}
        </AlertDialogAction>
      </AlertDialogFooter>
    </>
  )
}
