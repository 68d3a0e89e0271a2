import type { AppRequest } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { prettyArgs } from '@quorvel/core/connected-apps/requests.ts'
import { unsavedTextKey, useUnsavedTextStore } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useEffect } from 'react'

const argumentsId = (requestId: string) => `${requestId}/arguments`
const reasonId = (requestId: string) => `${requestId}/reason`

/** The arguments that somebody has corrected, and their reason to decline. Both are kept until the request is answered. */
export const useUnsentAnswer = ({ id, arguments: proposed }: AppRequest) => ({
  edited: useKeptText('form', argumentsId(id), prettyArgs(proposed)),
  reason: useKeptText('form', reasonId(id), ''),
})

/** Discards the unsent answers to requests that are answered, also by somebody else. */
export function useDropUnsentAnswers(requests: readonly AppRequest[]): void {
  useEffect(() => {
    const { drop } = useUnsavedTextStore.getState()
    for (const { id, status } of requests)
      if (status !== 'pending') for (const name of [argumentsId(id), reasonId(id)]) drop(unsavedTextKey('form', name))
  }, [requests])
}
