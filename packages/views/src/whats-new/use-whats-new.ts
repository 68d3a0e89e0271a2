/*
 * Connects the release rules to the signed-in user and the server's version, and saves what the
 * user has seen. Marking updates the auth store first, so lists of unread releases empty at once,
 * and a failed request puts the old mark back.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { receiveUser } from '@quorvel/core/auth/receive-user.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { useMemo } from 'react'
import { unreadReleases, visibleReleases, WHATS_NEW_RELEASES, type Release } from './releases.ts'

const logger = createLogger('whats-new')

/** Records the newest release that the user has seen, optimistically in the auth store and then on the server. */
export async function markWhatsNewSeen(version: string): Promise<void> {
  const { user: requester } = useAuthStore.getState()
  if (!requester) return
  receiveUser({ ...requester, whats_new_seen_version: version }, ['whats_new_seen_version'])
  try {
    // The server keeps the newest version, which another device may have sent.
    receiveUser(await api.markWhatsNewSeen(version), ['whats_new_seen_version'])
  } catch (error) {
    // Undoes the mark only if it is still the one set here. If another call has since stored a
    // newer version, or the user has signed out, the store is left alone.
    if (useAuthStore.getState().user?.whats_new_seen_version === version)
      receiveUser(requester, ['whats_new_seen_version'])
    throw error
  }
}

export interface WhatsNew {
  visible: readonly Release[]
  unread: readonly Release[]
  markSeen: () => Promise<void>
}

export function useWhatsNew(releases: readonly Release[] = WHATS_NEW_RELEASES): WhatsNew {
  const user = useAuthStore((state) => state.user)
  const serverVersion = useConfigStore((state) => state.serverVersion)
  return useMemo(() => {
    const visible = visibleReleases(
      releases.filter(({ highlights }) => highlights.length > 0),
      serverVersion,
    )
    const unread = unreadReleases(visible, user)
    // Relies on the newest-first order; undefined if nothing is visible.
    const [newest] = visible
    return {
      visible,
      unread,
      markSeen: async () => {
        // Sends nothing when there is no news. Failures are logged here, so callers may ignore the
        // promise.
        if (!newest || unread.length === 0) return
        await markWhatsNewSeen(newest.version).catch((error: unknown) =>
          logger.warn('failed to persist seen version', error),
        )
      },
    }
  }, [releases, serverVersion, user])
}
