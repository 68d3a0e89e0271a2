import { wordlessFailure } from './wordless-failure.ts'
import { messageOf } from '../lib/message-of.ts'
import { useT } from '../lib/use-t.ts'
import { useCallback } from 'react'

/** Why something did not work, for a person: in the server's own words where it sent some, else `otherwise` for a failure without any. */
export function useFailureText(): (error: unknown, otherwise?: string) => string {
  const { t } = useT('common')
  return useCallback(
    (error, otherwise = '') => {
      const kind = wordlessFailure(error)
      return kind ? t(($) => $.failures[kind]) : messageOf(error) || otherwise
    },
    [t],
  )
}
