import type { AgentApp } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { toAgentAppInput } from '@quorvel/core/connected-apps/agent-apps.ts'
import { useUpdateAgentApps } from '@quorvel/core/connected-apps/mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

/** Saves an agent's complete list of apps, and shows a toast if that fails. */
export function useSaveAgentApps(agentId: string) {
  const { t } = useT('agents')
  const showFailure = useFailureToast()
  const update = useUpdateAgentApps(agentId)
  const showSaveFailure = (error: unknown) =>
    showFailure(
      error,
      t(($) => $.tab_body.connected_apps.save_failed_toast),
    )
  const saveAndWait = (apps: readonly AgentApp[]) => update.mutateAsync({ apps: apps.map(toAgentAppInput) })
  return {
    isSaving: update.isPending,
    save: (apps: readonly AgentApp[]) => void saveAndWait(apps).catch(showSaveFailure),
    /** Saves like `save`, but rejects on failure without a toast, for callers that show the error themselves. */
    saveAndWait,
    showFailure: showSaveFailure,
  }
}
