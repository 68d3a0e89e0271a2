import type { OperatingSystem } from '../desktop/bridge.ts'

export type ShortcutRuntime = 'desktop' | 'web'

let configuredPlatform: OperatingSystem | null = null
let configuredRuntime: ShortcutRuntime | null = null

/** Overrides the detected platform for shortcuts. Null restores detection. */
export function configureShortcutPlatform(next: OperatingSystem | null): void {
  configuredPlatform = next
}

/** Overrides the detected runtime for shortcuts. Null restores detection. */
export function configureShortcutRuntime(next: ShortcutRuntime | null): void {
  configuredRuntime = next
}

export const getShortcutPlatform = (): OperatingSystem => configuredPlatform ?? detectShortcutPlatform()
export const getShortcutRuntime = (): ShortcutRuntime => configuredRuntime ?? detectShortcutRuntime()

export function normalizePlatform(name: string): OperatingSystem {
  // macOS is checked first, because "darwin" contains "win".
  if (/mac|darwin/i.test(name)) return 'macos'
  if (/win/i.test(name)) return 'windows'
  return /linux|x11/i.test(name) ? 'linux' : 'unknown'
}

interface PlatformSignals {
  userAgentData?: { platform?: string }
  platform?: string
  userAgent?: string
}

const page = (): (PlatformSignals & object) | undefined => (typeof window === 'undefined' ? undefined : navigator)

export function detectShortcutPlatform(signals: PlatformSignals | undefined = page()): OperatingSystem {
  const names = [signals?.userAgentData?.platform, signals?.platform, signals?.userAgent]
  return names.map((name) => normalizePlatform(name ?? '')).find((platform) => platform !== 'unknown') ?? 'unknown'
}

export function detectShortcutRuntime(): ShortcutRuntime {
  if (typeof window === 'undefined') return 'web'
  const isDesktop = 'desktopAPI' in window || 'electron' in window || /electron/i.test(navigator.userAgent)
  return isDesktop ? 'desktop' : 'web'
}
