import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Says why something did not work, in the words of the error where it has any. */
export function useToastFailure() {
  const failureText = useFailureText()
  return useCallback(
    (error: unknown, otherwise: string) => void toast.error(failureText(error, otherwise)),
    [failureText],
  )
}
