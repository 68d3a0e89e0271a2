import { twoDigits } from '../lib/two-digits.ts'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

/** Formats the duration of runs, such as "12s", "2m 04s" or "1h 30m". Seconds are padded so that columns align. */
export function formatDurationMs(ms: number): string {
  if (!(ms > 0)) return '—'
  const seconds = Math.round(ms / 1000)
  if (ms < MINUTE_MS) return `${Math.max(1, seconds)}s`
  if (ms < HOUR_MS) return `${Math.floor(seconds / 60)}m ${twoDigits(seconds % 60)}s`
  return `${Math.floor(ms / HOUR_MS)}h ${Math.floor((ms % HOUR_MS) / MINUTE_MS)}m`
}
