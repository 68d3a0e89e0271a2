import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { readSessionToken } from '@quorvel/core/platform/session-token.ts'
import { toast } from 'sonner'

/** Lets the daemon on this machine work for the signed-in person again. Says itself how it went, and never fails. */
export async function reauthenticateDaemon(t: Lookup): Promise<void> {
  try {
    const token = readSessionToken()
    const userId = useAuthStore.getState().user?.id
    if (!window.daemonAPI || !token || !userId) throw new Error('Nobody is signed in')
    await window.daemonAPI.reauthenticate(token, userId)
    toast.success(t(($) => $.desktop.daemon.signed_in_again))
  } catch {
    toast.error(t(($) => $.desktop.daemon.signin_failed))
  }
}
