import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useEffect } from 'react'

/**
 * Tells the main process who is signed in, which binds all windows to one account. While a session is being established or
 * recovered nobody knows, and nothing is said: other windows would close over a server that is merely away.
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
