/**
 * Formats a duration with its two largest units, such as "2m 5s". The second one is omitted if it is 0. Returns
 * `lessThanASecond` for shorter and invalid durations.
 */
export function formatDuration(seconds: number, lessThanASecond: string): string {
  if (!Number.isFinite(seconds) || seconds < 1) return lessThanASecond
  if (seconds < 60) return `${Math.round(seconds)}s`
  if (seconds < 3600) return pair(seconds, [60, 'm'], [1, 's'])
  if (seconds < 86_400) return pair(seconds, [3600, 'h'], [60, 'm'])
  return pair(seconds, [86_400, 'd'], [3600, 'h'])
}

type Unit = [size: number, sign: string]

function pair(seconds: number, [size, sign]: Unit, [nextSize, nextSign]: Unit): string {
  const rest = Math.floor((seconds % size) / nextSize)
  return `${Math.floor(seconds / size)}${sign}${rest > 0 ? ` ${rest}${nextSign}` : ''}`
}
