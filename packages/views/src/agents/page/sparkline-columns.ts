import type { ActivityDay } from '@quorvel/core/agents/activity.ts'

const GAP = 1
const BASELINE = 1

export interface SparklineColumn {
  /** Place of the day. */
  index: number
  x: number
  width: number
  /** Heights of the parts, from the top down. */
  failed: number
  other: number
  completed: number
  top: number
}

/** One column for each day with runs, in relation to the busiest day. A day's failures stay visible, however few they are. */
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
