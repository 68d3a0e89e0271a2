import type { ActivityDay } from '@quorvel/core/agents/activity.ts'

const GAP = 1
const BASELINE = 1

export interface SparklineColumn {
  /** The position of the day in the list, starting at 0. */
  index: number
  x: number
  width: number
  /** The heights of the column's parts, from top to bottom. */
  failed: number
  other: number
  completed: number
  top: number
}

/**
 * Computes a column for each day with runs. The height is relative to the day with the most runs. Failed runs always
 * have a visible height.
 */
export function sparklineColumns(days: readonly ActivityDay[], width: number, height: number): SparklineColumn[] {
  const gaps = GAP * (days.length - 1)
  const columnWidth = Math.max(1, Math.floor((width - gaps) / days.length))
  const left = Math.floor((width - (columnWidth * days.length + gaps)) / 2)
  const usable = height - BASELINE
  const busiest = Math.max(1, ...days.map(({ total }) => total))
  const heightOf = (runs: number, room: number) =>
    runs > 0 ? Math.min(room, Math.max(1, Math.round((usable * runs) / busiest))) : 0
  return days.flatMap(({ total, failed, completed }, index) => {
    if (total <= 0) return []
    const column = heightOf(total, Infinity)
    const failedHeight = heightOf(failed, column)
    const completedHeight = heightOf(completed, column - failedHeight)
    return {
      index,
      x: left + index * (columnWidth + GAP),
      width: columnWidth,
      failed: failedHeight,
      other: column - failedHeight - completedHeight,
      completed: completedHeight,
      top: usable - column,
    }
  })
}
