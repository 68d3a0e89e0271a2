import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { hasCurrentServerToken } from '@quorvel/core/platform/session-token.ts'
import { useEffect } from 'react'

/**
 * Reports the signed-in user to the main process, which keeps all windows on one account. Reports nothing while a
 * session is being established or recovered: the other windows would close although the server is only unreachable.
 */
export function DesktopAuthSessionBridge(): null {
  const status = useAuthStore((state) => state.status)
  const userId = useAuthStore((state) => state.user?.id)
  useEffect(() => {
    const { desktopAPI } = window
    if (status === 'authenticated' && userId) desktopAPI?.reportAuthSession(userId)
    if (status !== 'unauthenticated') return
    // A sign-out deletes the token. If it is still there, it couldn't be read, for example because the keychain is
    // locked, so the other main windows stay open. An issue window has no sign-in page, so it always reports and closes.
    const isOnlyLocked = desktopAPI?.windowContext.kind !== 'issue' && hasCurrentServerToken()
    if (!isOnlyLocked) desktopAPI?.reportAuthSession(null)
  }, [status, userId])
  return null
}
