import type { DaemonAPI, DesktopAPI, DesktopGlobals } from '@quorvel/core/desktop/bridge.ts'

/**
 * The page bridge as this page has it. Read at each call, and each operation tested before it is called: in an ordinary browser
 * there is none, and an older application has fewer operations.
 */
const globals = (): DesktopGlobals => (typeof window === 'undefined' ? {} : window)

export const desktopAPI = (): Partial<DesktopAPI> | undefined => globals().desktopAPI
export const daemonAPI = (): Partial<DaemonAPI> | undefined => globals().daemonAPI

/** What an operation answers where nothing can carry it out. */
export interface Unsupported {
  ok: false
  reason: 'unsupported'
}
export const unsupported: Unsupported = { ok: false, reason: 'unsupported' }
