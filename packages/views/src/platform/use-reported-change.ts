import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Runs a change and shows its failure. Resolves to whether it succeeded. */
export function useReportedChange(): (change: () => Promise<unknown>, otherwise: string) => Promise<boolean> {
  const failureText = useFailureText()
  return useCallback(
    async (change, otherwise) => {
      try {
        await change()
        return true
      } catch (error) {
        toast.error(failureText(error, otherwise))
        return false
      }
    },
    [failureText],
  )
}
