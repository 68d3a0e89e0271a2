import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'

/** Pauses or resumes autopilots one after another. Stops at the first failure and shows its message. */
export function useSetStatus() {
  const report = useReportedChange()
  const { mutateAsync: update } = useUpdateAutopilot()
  return async (rows: readonly Autopilot[], status: 'active' | 'paused'): Promise<void> => {
    await report(async () => {
      for (const row of rows) if (row.status !== status) await update({ id: row.id, status })
    })
  }
}
