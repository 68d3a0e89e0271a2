import type { OperatingSystem } from '@quorvel/core/desktop/bridge.ts'

const names: Partial<Record<string, OperatingSystem>> = { darwin: 'macos', win32: 'windows', linux: 'linux' }

/** Converts a value of `process.platform` to the application's name for the operating system. */
export const operatingSystemOf = (platform: string): OperatingSystem => names[platform] ?? 'unknown'
