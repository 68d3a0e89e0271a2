import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

/**
 * Returns a function that shows a toast after a change has failed. It contains the error's message or, if there is
 * none, a text for the kind of change.
 */
export function useDocFailureToast(): (error: unknown, change: 'save' | 'move' | 'delete') => void {
  const { t } = useT('docs')
  const showFailure = useFailureToast()
  return useCallback(
    (error, change) => {
      const otherwise = t(($) => $.errors[change])
      showFailure(error, otherwise)
    },
    [t, showFailure],
  )
}
