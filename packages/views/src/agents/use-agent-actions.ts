import { useCancelAgentTasks, useSetAgentArchived, useUpdateAgent } from '@quorvel/core/agents/agent-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { useReportedChange } from '../platform/use-reported-change.ts'

/**
 * Saves changes to an agent. If the server refuses them, the promise rejects after the error was shown and the previous
 * values were restored.
 */
export type UpdateAgent = (agentId: string, changes: Partial<Agent>) => Promise<void>

/** Updates an agent and shows a toast. Also rejects on failure, so that auto-saving fields can show their error state. */
export function useUpdateAgentAction(): UpdateAgent {
  const { t } = useT('agents')
  const showFailure = useFailureToast()
  const { mutateAsync: update, reset } = useUpdateAgent()
  return useCallback(
    async (agentId, changes) => {
      try {
        await update({ agentId, changes })
      } catch (error) {
        showFailure(
          error,
          t(($) => $.detail.update_failed_toast),
        )
        throw error
      } finally {
        // Changes can contain secrets, such as keys of tool servers. The mutation would keep them as long as the page is open.
        reset()
      }
      toast.success(t(($) => $.detail.agent_updated_toast))
    },
    [t, showFailure, update, reset],
  )
}

/** Cancels all running and queued runs of an agent and shows a toast. Never rejects. */
export function useCancelAgentRuns(): (agentId: string) => Promise<void> {
  const { t } = useT('agents')
  const report = useReportedChange()
  const { mutateAsync: cancel } = useCancelAgentTasks()
  return useCallback(
    async (agentId) => {
      await report(
        async () => {
          const count = await cancel(agentId)
          toast.success(
            count === 0
              ? t(($) => $.row_actions.no_tasks_to_cancel_toast)
              : t(($) => $.row_actions.cancelled_tasks_toast, { count }),
          )
        },
        t(($) => $.row_actions.cancel_failed_toast),
      )
    },
    [t, report, cancel],
  )
}

/** Archives or restores an agent and shows a toast. Never rejects. */
export function useArchiveAgent(): (agentId: string, archived: boolean) => Promise<void> {
  const { t } = useT('agents')
  const report = useReportedChange()
  const { mutateAsync: setArchived } = useSetAgentArchived()
  return useCallback(
    async (agentId, archived) => {
      const isDone = await report(
        () => setArchived({ agentId, archived }),
        archived ? t(($) => $.row_actions.archive_failed_toast) : t(($) => $.row_actions.restore_failed_toast),
      )
      if (isDone) {
        toast.success(
          archived ? t(($) => $.row_actions.agent_archived_toast) : t(($) => $.row_actions.agent_restored_toast),
        )
      }
    },
    [t, report, setArchived],
  )
}
