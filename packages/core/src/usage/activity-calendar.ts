import { estimateCost, type UsageRow } from './usage-cost.ts'
import { addDaysIso, todayIso, weekStartIso } from './usage-dates.ts'

/** The number of weeks in the calendar. They fit into the 180 days that a runtime's page loads. */
export const HEATMAP_WEEKS = 25

export type ActivityLevel = 0 | 1 | 2 | 3 | 4

export interface ActivityCell {
  date: string
  /** The day of the week, where 0 is Monday. */
  dayOfWeek: number
  /** The column in the calendar, where 0 is the oldest week. */
  week: number
  /** The day's cost in dollars. */
  cost: number
  /**
   * The intensity of the cell's colour, from the day's rank among all days with a cost. 0 means that the day had no
   * cost.
   */
  level: ActivityLevel
}

export interface WeekdayActivity {
  dayOfWeek: number
  average: number
}

export interface ActivityInsights {
  busiestDay?: ActivityCell
  mostActive?: WeekdayActivity
  quietest?: WeekdayActivity
  totalCost: number
  windowDays: number
}

function levelOf(cost: number, costs: readonly number[]): ActivityLevel {
  if (cost === 0) return 0
  if (costs.length === 1) return 4
  const place = costs.indexOf(cost) / (costs.length - 1)
  if (place <= 0.25) return 1
  if (place <= 0.5) return 2
  return place <= 0.75 ? 3 : 4
}

/** One cell for each day, from a Monday to today. */
export function buildActivityCells(rows: readonly UsageRow[], tz?: string): ActivityCell[] {
  const costs = new Map<string, number>()
  for (const row of rows) if (row.date) costs.set(row.date, (costs.get(row.date) ?? 0) + estimateCost(row))
  const today = todayIso(tz)
  const start = addDaysIso(weekStartIso(today), (1 - HEATMAP_WEEKS) * 7)
  const dates: string[] = []
  for (let date = start; date <= today; date = addDaysIso(date, 1)) dates.push(date)
  const ranked = dates.flatMap((date) => costs.get(date) || []).toSorted((a, b) => a - b)
  return dates.map((date, index) => {
    const cost = costs.get(date) ?? 0
    return { date, dayOfWeek: index % 7, week: Math.floor(index / 7), cost, level: levelOf(cost, ranked) }
  })
}

/** Returns the entry with the largest value. If several are equal, it is the first of them. */
const largest = <Entry>(entries: readonly Entry[], figure: (entry: Entry) => number): Entry | undefined =>
  entries.reduce<Entry | undefined>(
    (best, entry) => (best === undefined || figure(entry) > figure(best) ? entry : best),
    undefined,
  )

export function summarizeActivity(cells: readonly ActivityCell[]): ActivityInsights {
  const totalCost = cells.reduce((sum, { cost }) => sum + cost, 0)
  const totals = { totalCost, windowDays: cells.length }
  if (totalCost === 0) return totals
  const weekdays = Array.from({ length: 7 }, (_, dayOfWeek): WeekdayActivity => {
    const days = cells.filter((cell) => cell.dayOfWeek === dayOfWeek)
    return { dayOfWeek, average: days.reduce((sum, { cost }) => sum + cost, 0) / Math.max(1, days.length) }
  })
  return {
    ...totals,
    busiestDay: largest(cells, ({ cost }) => cost),
    mostActive: largest(weekdays, ({ average }) => average),
    quietest: largest(weekdays, ({ average }) => -average),
  }
}
