import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useEffect } from 'react'

/**
 * Reports the signed-in user to the main process, which keeps all windows on one account. Reports nothing while a
 * session is being established or recovered: the other windows would close although the server is only unreachable.
 */
export function DesktopAuthSessionBridge(): null {
  const status = useAuthStore((state) => state.status)
  const userId = useAuthStore((state) => state.user?.id)
  useEffect(() => {
    if (status === 'unauthenticated') window.desktopAPI?.reportAuthSession(null)
    else if (status === 'authenticated' && userId) window.desktopAPI?.reportAuthSession(userId)
  }, [status, userId])
  return null
}
