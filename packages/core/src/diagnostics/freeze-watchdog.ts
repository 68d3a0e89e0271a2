import { captureEvent } from '../analytics/analytics.ts'
import { getDiagnosticRoute } from './diagnostic-route.ts'

const LONG_MS = 2000
const QUIET_MS = 60_000

let isInstalled = false

/** Reports when the page was blocked for several seconds. */
export function installFreezeWatchdog(): void {
  if (isInstalled || typeof window === 'undefined' || typeof PerformanceObserver === 'undefined') return
  isInstalled = true
  const report = createFreezeReport()
  try {
    new PerformanceObserver((list) => list.getEntries().forEach(report)).observe({ type: 'longtask' })
  } catch {
    // This browser doesn't support long task entries.
  }
}

/** Returns a function that reports long tasks, at most one a minute. */
export function createFreezeReport(now: () => number = Date.now): (task: { duration: number }) => void {
  let reportedAt = -Infinity
  return ({ duration }) => {
    if (duration < LONG_MS || now() - reportedAt < QUIET_MS) return
    reportedAt = now()
    captureEvent('client_unresponsive', {
      source: 'longtask',
      duration_ms: Math.round(duration),
      path: getDiagnosticRoute(),
    })
  }
}
