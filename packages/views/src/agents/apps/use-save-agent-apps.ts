import { type AgentAppsChange, useUpdateAgentApps } from '@quorvel/core/connected-apps/mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

/** Changes an agent's list of apps, and shows a toast if that fails. */
export function useSaveAgentApps(agentId: string) {
  const { t } = useT('agents')
  const showFailure = useFailureToast()
  const update = useUpdateAgentApps(agentId)
  const showSaveFailure = (error: unknown) =>
    showFailure(
      error,
      t(($) => $.tab_body.connected_apps.save_failed_toast),
    )
  return {
    isSaving: update.isPending,
    save: (change: AgentAppsChange) => void update.mutateAsync(change).catch(showSaveFailure),
    /** Saves like `save`, but rejects on failure without a toast, for callers that show the error themselves. */
    saveAndWait: update.mutateAsync,
    showFailure: showSaveFailure,
  }
}
