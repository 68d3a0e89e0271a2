import { captureEvent } from '../analytics/analytics.ts'
import { getDiagnosticRoute } from './diagnostic-route.ts'

const LONG_MS = 2000
const QUIET_MS = 60_000

let isInstalled = false
let reportedAt = -Infinity

/** Sends an analytics event when the page was blocked for two seconds or longer, at most once a minute. */
export function installFreezeWatchdog(): void {
  if (isInstalled || typeof window === 'undefined' || typeof PerformanceObserver === 'undefined') return
  isInstalled = true
  try {
    new PerformanceObserver((list) => list.getEntries().forEach(report)).observe({ type: 'longtask' })
  } catch {
    // This browser doesn't support long task entries.
  }
}

function report({ duration }: PerformanceEntry): void {
  if (duration < LONG_MS || performance.now() - reportedAt < QUIET_MS) return
  reportedAt = performance.now()
  captureEvent('client_unresponsive', {
    source: 'longtask',
    duration_ms: Math.round(duration),
    path: getDiagnosticRoute(),
  })
}
