import type { AppInfo, RuntimeConfigResult } from '../shared/channels.ts'
import { operatingSystemOf } from '../shared/operating-system.ts'

/** The values that a page reads once while it loads. An invalid one must not prevent the page from starting. */

export function readAppInfo(answer: unknown, platform: NodeJS.Platform): AppInfo {
  const { version, os } = (answer ?? {}) as Partial<AppInfo>
  return typeof version === 'string' && typeof os === 'string'
    ? { version, os }
    : { version: 'unknown', os: operatingSystemOf(platform) }
}

export function readRuntimeConfig(ask: () => unknown): RuntimeConfigResult {
  try {
    const answer = ask()
    if (typeof answer === 'object' && answer !== null && 'ok' in answer) return answer as RuntimeConfigResult
    return { ok: false, error: { message: 'Runtime config unavailable' } }
  } catch (error) {
    return { ok: false, error: { message: error instanceof Error ? error.message : String(error) } }
  }
}
