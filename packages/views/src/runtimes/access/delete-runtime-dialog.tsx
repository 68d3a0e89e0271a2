import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseActiveAgentsConflict, type AffectedAgent } from '@quorvel/core/runtimes/active-agents-conflict.ts'
import { isSelfHealingRuntime } from '@quorvel/core/runtimes/runtime-health.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { useDeleteRuntime, useUnbindAgentsAndDeleteRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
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
import { useQuery } from '@tanstack/react-query'
import { Info, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { AcceptPlanCheckbox } from './accept-plan-checkbox.tsx'
import { AgentPlanTable } from './agent-plan-table.tsx'
import { useReviewedPlan } from './use-reviewed-plan.ts'

interface DeleteRuntimeDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  runtime: AgentRuntime
  wsId: string
  onDeleted: () => void
}

/** Confirms and deletes a runtime. If agents use it, the dialog first lists the ones that would lose it. */
export function DeleteRuntimeDialog({ open, onOpenChange, ...props }: DeleteRuntimeDialogProps) {
  const [isBusy, setBusy] = useState(false)
  return (
    <AlertDialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      {/* The dialog is as wide as the table of agents requires. */}
      <AlertDialogContent
        className="data-[size=default]:sm:max-w-md data-[size=default]:has-[table]:sm:max-w-2xl"
        onClick={(event) => event.stopPropagation()}
      >
        {/* Only mounted while the dialog is open, so that its state is reset each time. */}
        <DeletePlan {...props} onBusyChange={setBusy} />
      </AlertDialogContent>
    </AlertDialog>
  )
}

interface DeletePlanProps extends Omit<DeleteRuntimeDialogProps, 'open' | 'onOpenChange'> {
  onBusyChange: (isBusy: boolean) => void
}

const noAgents: Agent[] = []
const boundTo = (agents: readonly Agent[], runtimeId: string): AffectedAgent[] =>
  agents.filter(({ runtime_id, archived_at }) => runtime_id === runtimeId && !archived_at)

function DeletePlan({ runtime, wsId, onDeleted, onBusyChange }: DeletePlanProps) {
  const { t } = useT('runtimes')
  const showFailure = useFailureToast()
  const { data: agents = noAgents } = useQuery(agentListOptions(wsId))
  const { mutateAsync: deleteRuntime } = useDeleteRuntime(wsId)
  const { mutateAsync: unbindAndDelete } = useUnbindAgentsAndDeleteRuntime(wsId)
  const { plan, isAccepted, notice, isBusy, accept, reset, submit } = useReviewedPlan(boundTo(agents, runtime.id))
  const [reviewed, setReviewed] = useState(agents)
  if (reviewed !== agents) {
    setReviewed(agents)
    reset(boundTo(agents, runtime.id))
  }

  async function confirm() {
    const isCascade = plan.length > 0
    onBusyChange(true)
    const isDone = await submit(
      () =>
        isCascade
          ? unbindAndDelete({ runtimeId: runtime.id, expectedActiveAgentIds: plan.map(({ id }) => id) })
          : deleteRuntime(runtime.id),
      (error) => {
        const conflict = parseActiveAgentsConflict(error)
        if (!conflict || (isCascade && conflict.code === 'runtime_has_active_agents')) return null
        return {
          plan: conflict.activeAgents,
          notice: t(($) => $.detail.delete_dialog.cascade[`notice_${conflict.code}`]),
        }
      },
      (error) =>
        showFailure(
          error,
          t(($) => $.detail.delete_dialog.cascade.delete_failed_toast),
        ),
    )
    onBusyChange(false)
    if (isDone) onDeleted()
  }

  const name = runtimeDisplayLabel(runtime)
  if (plan.length === 0)
    return (
      <>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.detail.delete_dialog.light.title)}</AlertDialogTitle>
          <AlertDialogDescription>
            {t(($) => $.detail.delete_dialog.light.description, { name })}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <DeletePersistenceNotice runtime={runtime} />
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isBusy}>{t(($) => $.detail.delete_dialog.light.cancel)}</AlertDialogCancel>
          <AlertDialogAction variant="destructive" loading={isBusy} onClick={() => void confirm()}>
            {isBusy
              ? t(($) => $.detail.delete_dialog.light.submitting)
              : t(($) => $.detail.delete_dialog.light.confirm)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </>
    )

  const count = plan.length
  return (
    <>
      <AlertDialogHeader>
        <AlertDialogTitle>{t(($) => $.detail.delete_dialog.cascade.title, { count })}</AlertDialogTitle>
        <AlertDialogDescription>
          {t(($) => $.detail.delete_dialog.cascade.description, { name })}
        </AlertDialogDescription>
      </AlertDialogHeader>
      <DeletePersistenceNotice runtime={runtime} />
      <Alert variant="destructive">
        <TriangleAlert size={16} />
        <AlertDescription>{t(($) => $.detail.delete_dialog.cascade.warning)}</AlertDescription>
      </Alert>
      {notice && <Notice tone="warning">{notice}</Notice>}
      <AgentPlanTable agents={plan} wsId={wsId} />
      <AcceptPlanCheckbox checked={isAccepted} disabled={isBusy} onChange={accept}>
        {t(($) => $.detail.delete_dialog.cascade.checkbox, { count })}
      </AcceptPlanCheckbox>
      <AlertDialogFooter>
        <AlertDialogCancel disabled={isBusy}>{t(($) => $.detail.delete_dialog.cascade.cancel)}</AlertDialogCancel>
        <AlertDialogAction variant="destructive" loading={isBusy} disabled={!isAccepted} onClick={() => void confirm()}>
          {isBusy
            ? t(($) => $.detail.delete_dialog.cascade.submitting)
            : t(($) => $.detail.delete_dialog.cascade.confirm, { count })}
        </AlertDialogAction>
      </AlertDialogFooter>
    </>
  )
}

/** Warns that the runtime will come back after the deletion, if its machine recreates it. */
function DeletePersistenceNotice({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  if (!runtime.profile_id && !isSelfHealingRuntime(runtime)) return null
  return (
    <Notice tone="warning" icon={<Info />}>
      {runtime.profile_id
        ? t(($) => $.detail.delete_dialog.profile_backed_notice)
        : t(($) => $.detail.delete_dialog.self_heal_notice)}
    </Notice>
  )
}
