import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { useAuthStore } from './auth-store.ts'
import { clearClientSessionData } from './client-session-data.ts'

/** The whole sign-out: the person's data first, while the page still knows whose they are, then the session. */
export function useLogout(): () => void {
  const queryClient = useQueryClient()
  return useCallback(() => {
    clearClientSessionData(queryClient)
    useAuthStore.getState().logout()
  }, [queryClient])
}
