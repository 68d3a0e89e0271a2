import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { readSessionToken } from '@quorvel/core/platform/session-token.ts'
import { toast } from 'sonner'

/** Gives this machine's daemon a new token for the signed-in user. Shows the result as a toast and never rejects. */
export async function reauthenticateDaemon(t: Lookup): Promise<void> {
  try {
    const token = readSessionToken()
    const userId = useAuthStore.getState().user?.id
    if (!window.daemonAPI || !token || !userId) throw new Error('Nobody is signed in')
    const { success, error } = await window.daemonAPI.reauthenticate(token, userId)
    if (!success) throw new Error(error)
    toast.success(t(($) => $.desktop.daemon.signed_in_again))
  } catch (error) {
    toast.error(
      t(($) => $.desktop.daemon.signin_failed),
      { description: messageOf(error) },
    )
  }
}
