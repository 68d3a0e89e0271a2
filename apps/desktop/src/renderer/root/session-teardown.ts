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

/** After the server ended the session. The local daemon has a token of its own and goes on with its runs. */
export function tearDownOnSessionExpiry(session: SessionTeardown): void {
  session.reportAuthSession(null)
  session.resetTabs()
  session.closeOverlay()
}

/** After somebody signed out: whoever signs in next finds neither their tabs nor a daemon that works in their name. */
export async function tearDownOnLogout(session: SessionTeardown): Promise<void> {
  tearDownOnSessionExpiry(session)
  await session.clearDaemonToken().catch(() => {})
  await session.stopDaemon().catch(() => {})
}

export const handleSessionExpired = (): void => tearDownOnSessionExpiry(sessionTeardown)
export const handleDaemonLogout = (): void => void tearDownOnLogout(sessionTeardown)
