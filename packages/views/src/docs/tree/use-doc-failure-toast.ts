import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'

/** Reports a failed change: in the error's own words, or as one that could not be saved, moved or deleted. */
export function useDocFailureToast(): (error: unknown, change: 'save' | 'move' | 'delete') => void {
  const { t } = useT('docs')
  const failureText = useFailureText()
  return useCallback(
    (error, change) => {
      const otherwise = t(($) => $.errors[change])
      toast.error(failureText(error, otherwise))
    },
    [t, failureText],
  )
}
