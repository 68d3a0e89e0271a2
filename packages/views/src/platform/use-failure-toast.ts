import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/**
 * Returns a function that shows why a request failed. `otherwise` is shown if the failure has no text for people. Use
 * `useReportedChange` unless some failures are handled differently.
 */
export function useFailureToast(): (error: unknown, otherwise?: string) => void {
  const failureText = useFailureText()
  return useCallback(
    (error, otherwise = String(error)) => {
      const reason = failureText(error, otherwise)
      toast.error(reason)
    },
    [failureText],
  )
}
