import type { OperatingSystem } from '../desktop/bridge.ts'

// placeholder: shortcut chords, their catalogue, and detection where nothing is configured
let platform: OperatingSystem | null = null
let runtime: 'desktop' | null = null

/** Fixes the platform that shortcuts are shown and matched for. */
export function configureShortcutPlatform(next: OperatingSystem | null): void {
  platform = next
}

/** Fixes the runtime that shortcuts are defined for. */
export function configureShortcutRuntime(next: 'desktop' | null): void {
  runtime = next
}

export const getShortcutPlatform = (): OperatingSystem => platform ?? 'unknown'
export const getShortcutRuntime = (): 'desktop' | 'web' => runtime ?? 'web'
