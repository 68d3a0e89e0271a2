import { wordlessFailure } from './wordless-failure.ts'
import { messageOf } from '../lib/message-of.ts'
import { useT } from '../lib/use-t.ts'
import { useCallback } from 'react'

/** A failure's message for people: the server's own if it sent one, else `otherwise`. */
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
