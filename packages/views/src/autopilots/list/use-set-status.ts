import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { toast } from 'sonner'

/** Pauses or resumes autopilots one after another. Stops at the first failure and shows its message. */
export function useSetStatus() {
  const failureText = useFailureText()
  const { mutateAsync: update } = useUpdateAutopilot()
  return async (rows: readonly Autopilot[], status: 'active' | 'paused'): Promise<void> => {
    try {
      for (const row of rows) if (row.status !== status) await update({ id: row.id, status })
    } catch (error) {
      toast.error(failureText(error, String(error)))
    }
  }
}
