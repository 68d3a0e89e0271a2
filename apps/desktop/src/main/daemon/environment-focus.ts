import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { DaemonManager } from './daemon-manager.ts'
import { type DaemonHealth, fetchHealthAtPort, filesOf, probeProfileHealth } from './health.ts'

export type FocusResult = { ok: true } | { ok: false; reason: string; error?: string }

const FOCUS_TIMEOUT_MS = 5000
const longestKey = 128

/** The failure reasons that a daemon may return. Pages have texts for the first two. */
const REASONS = new Set(['gone', 'unsupported', 'unavailable', 'forbidden'])

/** Asks the daemon to bring the program that runs an issue's environment to the front. */
export async function focusEnvironment(manager: DaemonManager, key: unknown): Promise<FocusResult> {
  if (typeof key !== 'string' || key.length < 1 || key.length > longestKey)
    return { ok: false, reason: 'failed', error: 'invalid environment key' }
  const profile = manager.ensureActiveProfile()
  if (!profile) return { ok: false, reason: 'unavailable' }
  const health = await probeProfileHealth(
    profile.name,
    async (port): Promise<(DaemonHealth & { port: number }) | undefined> => {
      const answer = await fetchHealthAtPort(port)
      return answer && { ...answer, port }
    },
    () => filesOf(manager, profile).readDaemonPortRecord(),
  )
  return health?.status === 'running' ? focusEnvironmentAt(health.port, key) : { ok: false, reason: 'unavailable' }
}

export async function focusEnvironmentAt(port: number, key: string): Promise<FocusResult> {
  let response
  try {
    // Node's `fetch` sends no Origin header. That is how the daemon tells this request from one by a web page.
    response = await fetch(`http://127.0.0.1:${port}/environments/focus`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ key }),
      signal: AbortSignal.timeout(FOCUS_TIMEOUT_MS),
    })
  } catch {
    return { ok: false, reason: 'unavailable' }
  }
  if (response.ok) return { ok: true }
  const body: unknown = await response.json().catch(() => undefined)
  if (!isRecord(body) || typeof body['reason'] !== 'string') return { ok: false, reason: 'unsupported' }
  const { reason, error } = body
  return {
    ok: false,
    reason: REASONS.has(reason) ? reason : 'failed',
    ...(typeof error === 'string' && { error }),
  }
}
