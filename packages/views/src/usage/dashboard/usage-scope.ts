export const ALL_PROJECTS = '__all__'
export const ALL_SQUADS = '__all__'

export interface TimeRange {
  days: number
  label: string
}

export const TIME_RANGES: readonly TimeRange[] = [7, 14, 30, 60, 90].map((days) => ({ days, label: `${days}d` }))

/** Returns the selected period if it is available, otherwise the longest one. */
export function effectiveRange(selected: number, ranges: readonly TimeRange[] = TIME_RANGES): number {
  if (ranges.some(({ days }) => days === selected)) return selected
  return Math.max(TIME_RANGES[0]!.days, ...ranges.map(({ days }) => days))
}
