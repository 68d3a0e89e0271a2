import type { AgentApp } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { toAgentAppInput } from '@quorvel/core/connected-apps/agent-apps.ts'
import { useUpdateAgentApps } from '@quorvel/core/connected-apps/mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'

/** Saves an agent's complete list of apps, and shows a toast if that fails. */
export function useSaveAgentApps(agentId: string) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const update = useUpdateAgentApps(agentId)
  const showFailure = (error: unknown) =>
    toast.error(
      failureText(
        error,
        t(($) => $.tab_body.connected_apps.save_failed_toast),
      ),
    )
  const saveAndWait = (apps: readonly AgentApp[]) => update.mutateAsync({ apps: apps.map(toAgentAppInput) })
  return {
    isSaving: update.isPending,
    save: (apps: readonly AgentApp[]) => void saveAndWait(apps).catch(showFailure),
    /** Saves like `save`, but rejects on failure without a toast, for callers that show the error themselves. */
    saveAndWait,
    showFailure,
  }
}
