import type { OperatingSystem } from '@quorvel/core/desktop/bridge.ts'

const names: Partial<Record<string, OperatingSystem>> = { darwin: 'macos', win32: 'windows', linux: 'linux' }

/** Takes the name that Node.js has for the system. */
export const operatingSystemOf = (platform: string): OperatingSystem => names[platform] ?? 'unknown'
