import { useCallback } from 'react'
import { useFailureToast } from './use-failure-toast.ts'

/**
 * Runs a change and shows its failure in a toast, with `otherwise` if the failure has no text for people. Resolves to
 * whether the change succeeded.
 */
export function useReportedChange(): (change: () => unknown, otherwise?: string) => Promise<boolean> {
  const showFailure = useFailureToast()
  return useCallback(
    async (change, otherwise) => {
      try {
        await change()
        return true
      } catch (error) {
        showFailure(error, otherwise)
        return false
      }
    },
    [showFailure],
  )
}
