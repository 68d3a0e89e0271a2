/*
 * Adds up the run time and the outcomes of runs by day or by week. Each measure is a pair of
 * functions, one for the initial sums and one that adds a row to them in place, and the shared
 * period helpers do the grouping.
 */
import type { RunTimeRow } from './agent-usage.ts'
import { buildWeekShells, sumByDay, sumByWeek } from './usage-periods.ts'

const noTime = () => ({ totalSeconds: 0 })
const addTime = (sums: { totalSeconds: number }, row: RunTimeRow) => {
  sums.totalSeconds += row.total_seconds
}

export interface RunOutcomes {
  completed: number
  failed: number
  cancelled: number
}
const noRuns = (): RunOutcomes => ({ completed: 0, failed: 0, cancelled: 0 })
const addRuns = (sums: RunOutcomes, { task_count, failed_count, cancelled_count }: RunTimeRow) => {
  // Completed runs are what remains: 10 runs with 2 failed and 1 cancelled give 7. The limit is
  // applied to each row, so an inconsistent row can't reduce the sum of the others.
  sums.completed += Math.max(0, task_count - failed_count - cancelled_count)
  sums.failed += failed_count
  sums.cancelled += cancelled_count
}

export const aggregateDailyTime = (rows: readonly RunTimeRow[]) => sumByDay(rows, noTime, addTime)
export const aggregateDailyTasks = (rows: readonly RunTimeRow[]) => sumByDay(rows, noRuns, addRuns)

export const aggregateWeeklyTime = (rows: readonly RunTimeRow[], tz: string, weekCount: number, earliestDay?: string) =>
  sumByWeek(rows, buildWeekShells(tz, weekCount, earliestDay), earliestDay, noTime, addTime)

export const aggregateWeeklyTasks = (
  rows: readonly RunTimeRow[],
  tz: string,
  weekCount: number,
  earliestDay?: string,
) => sumByWeek(rows, buildWeekShells(tz, weekCount, earliestDay), earliestDay, noRuns, addRuns)
