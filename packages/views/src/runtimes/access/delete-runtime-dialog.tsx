/*
 * Asks for confirmation and then deletes a runtime, in one of two forms. The agents bound to the
 * runtime form the initial plan held by useReviewedPlan; an empty plan gives the light form with a
 * plain delete, a non-empty one the cascade form, which lists the agents and needs a ticked
 * checkbox. On confirmation the ids of the listed agents go along with the request, and if the
 * error carries a different list, that list becomes the plan and the user must accept again. The
 * form is derived from the current plan on each render, so such an answer can also turn a light
 * dialog into a cascade one.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseActiveAgentsConflict, type AffectedAgent } from '@quorvel/core/runtimes/active-agents-conflict.ts'
import { isSelfHealingRuntime } from '@quorvel/core/runtimes/runtime-health.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { useDeleteRuntime, useUnbindAgentsAndDeleteRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Alert, AlertDescription } from '@quorvel/ui/components/alert.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { Info, TriangleAlert } from 'lucide-react'
import { Confirm } from '../../modals/confirm.tsx'
import { AcceptPlanCheckbox } from './accept-plan-checkbox.tsx'
import { AgentPlanTable } from './agent-plan-table.tsx'
import { useReviewedPlan } from './use-reviewed-plan.ts'

interface DeleteRuntimeDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  runtime: AgentRuntime
  wsId: string
  /**
   * Called after a request has succeeded, not when the server answered with a new plan.
   */
  onDeleted: () => void
}

const noAgents: Agent[] = []

/** Confirms and deletes a runtime. If agents use it, the dialog first lists the ones that would lose it. */
export function DeleteRuntimeDialog({ open, onOpenChange, runtime, wsId, onDeleted }: DeleteRuntimeDialogProps) {
  const { t } = useT('runtimes')
  const { data: agents = noAgents } = useQuery(agentListOptions(wsId))
  const { mutateAsync: deleteRuntime } = useDeleteRuntime(wsId)
  const { mutateAsync: unbindAndDelete } = useUnbindAgentsAndDeleteRuntime(wsId)
  // Archived agents are left out, so a runtime used by archived agents alone gets the light form.
  // The filter builds a new array on every render, which is why useReviewedPlan has to compare it
  // by value: a comparison by identity would restart the plan on each render.
  const bound: AffectedAgent[] = agents.filter(
    ({ runtime_id, archived_at }) => runtime_id === runtime.id && !archived_at,
  )
  // While the dialog is open, a change in the bound agents restarts the plan and clears the tick.
  // Use plan rather than bound from here on, since the server's list may have replaced the initial
  // one.
  const { plan, isAccepted, notice, accept, submit } = useReviewedPlan(open, bound)
  const count = plan.length
  const isCascade = count > 0

  // Returns false when a new plan is now on screen. Errors that carry no usable plan are thrown on
  // to Confirm.
  async function confirm() {
    const isDone = await submit(
      () =>
        isCascade
          ? unbindAndDelete({ runtimeId: runtime.id, expectedActiveAgentIds: plan.map(({ id }) => id) })
          : deleteRuntime(runtime.id),
      (error) => {
        // Suppose the light form was open and the server reports 2 active agents. The plan goes
        // from 0 to 2 entries, isCascade becomes true, and the next confirmation calls
        // unbindAndDelete with those 2 ids.
        const conflict = parseActiveAgentsConflict(error)
        // The cascade request already names the agents to unbind, so being told merely that the
        // runtime has active agents is no new plan for it. Returning null makes submit rethrow the
        // error, and it is handled as a failure.
        if (!conflict || (isCascade && conflict.code === 'runtime_has_active_agents')) return null
        return {
          plan: conflict.activeAgents,
          notice: t(($) => $.detail.delete_dialog.cascade[`notice_${conflict.code}`]),
        }
      },
    )
    if (isDone) onDeleted()
    return isDone
  }

  // Selects the group of translations, so both groups need the same keys for title, description,
  // cancel, confirm and submitting.
  const form = isCascade ? 'cascade' : 'light'
  const shown = { name: runtimeDisplayLabel(runtime), count }
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      // The dialog is as wide as the table of agents requires.
      className="data-[size=default]:sm:max-w-md data-[size=default]:has-[table]:sm:max-w-2xl"
      title={t(($) => $.detail.delete_dialog[form].title, shown)}
      description={t(($) => $.detail.delete_dialog[form].description, shown)}
      cancelLabel={t(($) => $.detail.delete_dialog[form].cancel)}
      confirmLabel={t(($) => $.detail.delete_dialog[form].confirm, shown)}
      busyLabel={t(($) => $.detail.delete_dialog[form].submitting)}
      destructive
      disabled={isCascade && !isAccepted}
      failure={t(($) => $.detail.delete_dialog.cascade.delete_failed_toast)}
      onConfirm={confirm}
    >
      <DeletePersistenceNotice runtime={runtime} />
      {isCascade && (
        <>
          <Alert variant="destructive">
            <TriangleAlert size={16} />
            <AlertDescription>{t(($) => $.detail.delete_dialog.cascade.warning)}</AlertDescription>
          </Alert>
          {notice && <Notice tone="warning">{notice}</Notice>}
          <AgentPlanTable agents={plan} wsId={wsId} />
          <AcceptPlanCheckbox checked={isAccepted} onChange={accept}>
            {t(($) => $.detail.delete_dialog.cascade.checkbox, { count })}
          </AcceptPlanCheckbox>
        </>
      )}
    </Confirm>
  )
}

/** Warns that the runtime will come back after the deletion, if its machine recreates it. */
function DeletePersistenceNotice({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  // Either reason is enough for the warning. If both apply, the text about the profile wins.
  if (!runtime.profile_id && !isSelfHealingRuntime(runtime)) return null
  return (
    <Notice tone="warning" icon={<Info />}>
      {runtime.profile_id
        ? t(($) => $.detail.delete_dialog.profile_backed_notice)
        : t(($) => $.detail.delete_dialog.self_heal_notice)}
    </Notice>
  )
}
