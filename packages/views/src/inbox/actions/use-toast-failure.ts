import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Returns a function that shows an error in a toast. The given text is used if the error has no message for users. */
export function useToastFailure() {
  const failureText = useFailureText()
  return useCallback(
    (error: unknown, otherwise: string) => void toast.error(failureText(error, otherwise)),
    [failureText],
  )
}
