import type { GanttZoom } from '@quorvel/core/issues/stores/view-state.ts'
import type { Range } from '../../windowing/use-windowed-range.ts'
import type { DayRange } from './gantt-days.ts'

/** What the head of the chart, its background and its rows have in common. */
export interface Timeline {
  range: DayRange
  zoom: GanttZoom
  /** Of one day. */
  dayPx: number
  /** Days from the start of the chart. */
  todayOffset: number
  totalDays: number
}

/** The days that are drawn: one date far away makes a chart of a million days. */
export type DrawnDays = Range

/** The line of today stands in the chart. */
export const showsToday = ({ todayOffset, totalDays }: Timeline): boolean =>
  todayOffset >= 0 && todayOffset <= totalDays
