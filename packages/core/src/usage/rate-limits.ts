import type { RateLimitWindow, RuntimeRateLimits } from '../api/endpoints/usage.ts'
import { parseTime } from '../lib/time-of.ts'

export type RateLimitTone = 'normal' | 'warning' | 'critical'

/** The current state of one rate limit window. */
export interface RateLimitWindowView {
  window: RateLimitWindow
  /** The used percentage of the limit. Undefined if the window was reset since the last report. */
  used?: number
  /** The window was reset after the last report, so the reported value is outdated. */
  hasReset: boolean
  limited: boolean
  tone: RateLimitTone
  resetsInMinutes?: number
  /** The percentage of the window's time that had passed at the last report. */
  elapsedPercent?: number
  /** Usage minus elapsed time, in percentage points. */
  aheadOfPace?: number
  /** The time until the limit is reached at the current rate. */
  runsOutInMinutes?: number
}

const MINUTE_MS = 60_000
/** Early in a window, a single long run would distort the rate. */
const MIN_ELAPSED_FOR_PACE = 0.1
const MIN_POINTS_AHEAD = 5

const PROVIDERS_WITH_RATE_LIMITS = new Set(['claude', 'codex'])

/** Whether the provider's agent program reports its rate limits. */
export const runtimeReportsRateLimits = (provider: string): boolean => PROVIDERS_WITH_RATE_LIMITS.has(provider)

const minutesUntil = (time: number, now: number) => Math.max(0, Math.round((time - now) / MINUTE_MS))

function toneOf({ status }: RateLimitWindow, used: number, limited: boolean): RateLimitTone {
  if (limited || used >= 90) return 'critical'
  return status === 'warning' || used >= 70 ? 'warning' : 'normal'
}

/** Computes the current state of a window from its last report. `now` is in milliseconds. */
export function describeRateLimitWindow(
  window: RateLimitWindow,
  observedAt: string | null | undefined,
  now: number,
): RateLimitWindowView {
  const reset = parseTime(window.resets_at)
  if (reset !== undefined && reset <= now) return { window, hasReset: true, limited: false, tone: 'normal' }

  const used = window.used_percent
  const limited = window.status === 'rejected' || used >= 100
  const view: RateLimitWindowView = { window, used, hasReset: false, limited, tone: toneOf(window, used, limited) }
  if (reset === undefined) return view
  view.resetsInMinutes = minutesUntil(reset, now)

  const length = window.window_minutes * MINUTE_MS
  if (length <= 0) return view
  const observed = parseTime(observedAt) ?? now
  const begin = reset - length
  const elapsed = Math.min(1, Math.max(0, (observed - begin) / length))
  view.elapsedPercent = elapsed * 100
  if (limited || elapsed < MIN_ELAPSED_FOR_PACE) return view

  const ahead = used - view.elapsedPercent
  if (ahead < MIN_POINTS_AHEAD) return view
  const usedPerMs = used / (observed - begin)
  view.aheadOfPace = Math.round(ahead)
  view.runsOutInMinutes = minutesUntil(observed + (100 - used) / usedPerMs, now)
  return view
}

export const describeRateLimits = (
  snapshot: RuntimeRateLimits | null | undefined,
  now: number,
): RateLimitWindowView[] =>
  (snapshot?.windows ?? []).map((window) => describeRateLimitWindow(window, snapshot?.observed_at, now))

const tightness = ({ limited, used = -1 }: RateLimitWindowView) => (limited ? Math.max(100, used) : used)

/** Returns the window with the highest usage, which is the next one to reach its limit. */
export const tightestRateLimitWindow = (views: readonly RateLimitWindowView[]): RateLimitWindowView | undefined =>
  views.toSorted((a, b) => tightness(b) - tightness(a))[0]
