import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

/** Pauses or resumes autopilots one after another. Stops at the first failure and shows its message. */
export function useSetStatus() {
  const showFailure = useFailureToast()
  const { mutateAsync: update } = useUpdateAutopilot()
  return async (rows: readonly Autopilot[], status: 'active' | 'paused'): Promise<void> => {
    try {
      for (const row of rows) if (row.status !== status) await update({ id: row.id, status })
    } catch (error) {
      showFailure(error)
    }
  }
}
