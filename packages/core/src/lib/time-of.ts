/** Converts a timestamp from the server to milliseconds, for sorting. Returns 0 if it is missing or invalid. */
export const timeOf = (time: string | null | undefined): number => Date.parse(time ?? '') || 0

/** Converts a timestamp from the server to milliseconds. Returns undefined if it is missing or invalid. */
export function parseTime(time: string | null | undefined): number | undefined {
  const ms = Date.parse(time ?? '')
  return Number.isNaN(ms) ? undefined : ms
}
