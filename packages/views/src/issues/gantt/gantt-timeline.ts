import type { GanttZoom } from '@quorvel/core/issues/stores/view-state.ts'
import type { Range } from '../../windowing/use-windowed-range.ts'
import type { DayRange } from './gantt-days.ts'

/** The properties of the time axis, which the header, the background and the rows share. */
export interface Timeline {
  range: DayRange
  zoom: GanttZoom
  /** The width of a day in pixels. */
  dayPx: number
  /** The number of days from the start of the chart to today. */
  todayOffset: number
  totalDays: number
}

/** The days to render. A single date in the far future can extend the chart to a million days, so it can't be rendered as a whole. */
export type DrawnDays = Range

/** Whether today is within the chart's range. */
export const showsToday = ({ todayOffset, totalDays }: Timeline): boolean =>
  todayOffset >= 0 && todayOffset <= totalDays
