import type { DaemonAPI, DesktopAPI, DesktopGlobals } from '@quorvel/core/desktop/bridge.ts'

/**
 * The desktop bridge, if there is one. Read it at each call and check each operation before calling it: a browser has no bridge, and older
 * versions of the application lack some operations.
 */
const globals = (): DesktopGlobals => (typeof window === 'undefined' ? {} : window)

export const desktopAPI = (): Partial<DesktopAPI> | undefined => globals().desktopAPI
export const daemonAPI = (): Partial<DaemonAPI> | undefined => globals().daemonAPI

/** The result of an operation that isn't available here. */
export interface Unsupported {
  ok: false
  reason: 'unsupported'
}
export const unsupported: Unsupported = { ok: false, reason: 'unsupported' }
