import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { reportPendingText } from '../drafts/pending-text.ts'
import { useAuthStore } from './auth-store.ts'
import { clearClientSessionData } from './client-session-data.ts'

/** Signs out completely. The person's data is deleted first, while its owner is still known, then the session. */
export function useLogout(): () => void {
  const queryClient = useQueryClient()
  return useCallback(() => {
    reportPendingText()
    // The logout is delayed, because the requests that save the text reported above still need the session.
    setTimeout(() => {
      clearClientSessionData(queryClient)
      useAuthStore.getState().logout()
    })
  }, [queryClient])
}
