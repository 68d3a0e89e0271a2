import type { StoredRuntime } from './runtimes.ts'

const minute = 60_000

interface Window {
  kind: string
  minutes: number
  /** The usage in percent that is reached at the end of the period. */
  uses: number
  /** Whether the limit is reached, so that the provider rejects requests. */
  isUsedUp?: boolean
}

const windowsOf: Record<string, { plan: string; windows: Window[] }> = {
  claude: {
    plan: 'max_5x',
    windows: [
      { kind: 'session', minutes: 300, uses: 160 },
      { kind: 'weekly', minutes: 7 * 24 * 60, uses: 70 },
    ],
  },
  codex: {
    plan: 'team',
    windows: [
      { kind: 'session', minutes: 300, uses: 100, isUsedUp: true },
      { kind: 'weekly', minutes: 7 * 24 * 60, uses: 95 },
    ],
  },
}

/** Simulates the rate limits of an agent program's account. The practice program has none. */
export function rateLimitsOf({ provider, created_at }: StoredRuntime, now: string) {
  const account = windowsOf[provider]
  if (!account) return null
  const time = Date.parse(now)
  const observed = Math.floor(time / (5 * minute)) * 5 * minute
  return {
    plan_type: account.plan,
    observed_at: new Date(observed).toISOString(),
    windows: account.windows.map(({ kind, minutes, uses, isUsedUp = false }) => {
      const length = minutes * minute
      // The periods follow each other without gaps since the runtime was created, so that a page can show one ending.
      const elapsed = ((observed - Date.parse(created_at)) % length) / length
      const used = isUsedUp ? 100 : Math.min(96, Math.round(uses * elapsed))
      return {
        kind,
        window_minutes: minutes,
        used_percent: used,
        status: isUsedUp ? 'rejected' : 'allowed',
        resets_at: new Date(observed + (1 - elapsed) * length).toISOString(),
      }
    }),
  }
}
