import { useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowOverlayStore } from '../content/window-overlay-store.ts'

export interface SessionTeardown {
  reportAuthSession(userId: string | null): void
  resetTabs(): void
  closeOverlay(): void
  clearDaemonToken(): Promise<unknown>
  stopDaemon(): Promise<unknown>
}

const sessionTeardown: SessionTeardown = {
  reportAuthSession: (userId) => window.desktopAPI?.reportAuthSession(userId),
  resetTabs: () => useTabStore.getState().reset(),
  closeOverlay: () => useWindowOverlayStore.getState().close(),
  clearDaemonToken: async () => window.daemonAPI?.clearToken(),
  stopDaemon: async () => window.daemonAPI?.stop(),
}

/** Runs when the session has expired. The local daemon has its own token and continues its runs. */
export function tearDownOnSessionExpiry(session: SessionTeardown): void {
  session.reportAuthSession(null)
  session.resetTabs()
  session.closeOverlay()
}

/** Runs when the user signs out. The next user must find neither their tabs nor a daemon that is signed in as them. */
export async function tearDownOnLogout(session: SessionTeardown): Promise<void> {
  tearDownOnSessionExpiry(session)
  await session.clearDaemonToken().catch(() => {})
  await session.stopDaemon().catch(() => {})
}

export const handleSessionExpired = (): void => tearDownOnSessionExpiry(sessionTeardown)
export const handleDaemonLogout = (): void => void tearDownOnLogout(sessionTeardown)
