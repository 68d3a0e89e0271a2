import { useCancelAgentTasks, useUpdateAgent } from '@quorvel/core/agents/agent-mutations.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Updates an agent and shows a toast. Also rejects on failure, so that auto-saving fields can show their error state. */
export function useUpdateAgentAction(): (agentId: string, changes: Partial<Agent>) => Promise<void> {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const { mutateAsync: update } = useUpdateAgent()
  return useCallback(
    async (agentId, changes) => {
      try {
        await update({ agentId, changes })
      } catch (error) {
        toast.error(
          failureText(
            error,
            t(($) => $.detail.update_failed_toast),
          ),
        )
        throw error
      }
      toast.success(t(($) => $.detail.agent_updated_toast))
    },
    [t, failureText, update],
  )
}

/** Cancels all running and queued runs of an agent and shows a toast. Never rejects. */
export function useCancelAgentRuns(): (agentId: string) => Promise<void> {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const { mutateAsync: cancel } = useCancelAgentTasks()
  return useCallback(
    async (agentId) => {
      try {
        const count = await cancel(agentId)
        toast.success(
          count === 0
            ? t(($) => $.row_actions.no_tasks_to_cancel_toast)
            : t(($) => $.row_actions.cancelled_tasks_toast, { count }),
        )
      } catch (error) {
        toast.error(
          failureText(
            error,
            t(($) => $.row_actions.cancel_failed_toast),
          ),
        )
      }
    },
    [t, failureText, cancel],
  )
}
