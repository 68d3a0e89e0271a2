/*
 * Draws the vertical lines and weekend bands behind the rows of the chart. Days are handled as
 * indexes counted from `range.start`, and an index times `dayPx` gives the position in pixels.
 * Only the days in `drawn` get elements, while the layer itself is as wide as the whole timeline,
 * so positions don't shift when other days are drawn.
 */
import { memo } from 'react'
import { addDays, isMonthStartUTC, isWeekStartUTC } from './gantt-days.ts'
import { LEFT_COL_WIDTH } from './gantt-sizes.ts'
import { showsToday, type DrawnDays, type Timeline } from './gantt-timeline.ts'

interface BackgroundLayerProps {
  timeline: Timeline
  drawn: DrawnDays
  height: number
}

/** The background of the chart: weekends, lines between weeks and months, and a line for today. */
export const BackgroundLayer = memo(function BackgroundLayer({
  timeline,
  drawn: [from, to],
  height,
}: BackgroundLayerProps) {
  const { range, dayPx, todayOffset } = timeline
  // `to` is exclusive: from 14 to 21 gives the seven indexes 14 to 20.
  const days = Array.from({ length: to - from }, (_, index) => from + index)
  const at = (index: number) => ({ left: index * dayPx })
  // Starts to the right of the titles' column, and ignores the pointer so that it can't intercept
  // clicks meant for the rows.
  return (
    <div
      aria-hidden
      className="pointer-events-none absolute top-0"
      style={{ left: LEFT_COL_WIDTH, height, width: timeline.totalDays * dayPx }}
    >
      {days.map((index) => {
        const day = addDays(range.start, index)
        // Tested before the start of a week, so that a day that is both gets one line, in the
        // month's colour.
        if (isMonthStartUTC(day))
          return <div key={index} className="absolute inset-y-0 w-px bg-surface-border" style={at(index)} />
        return (
          isWeekStartUTC(day) && <div key={index} className="absolute inset-y-0 w-px bg-border/60" style={at(index)} />
        )
      })}
      {days
        .filter((index) => new Date(addDays(range.start, index)).getUTCDay() === 6)
        .map((index) => (
          <div
            key={index}
            className="absolute inset-y-0 -z-1 bg-surface-sunken"
            style={{ ...at(index), width: Math.min(2, timeline.totalDays - index) * dayPx }}
          />
        ))}
      {showsToday(timeline) && <div className="absolute inset-y-0 w-px bg-brand/70" style={at(todayOffset)} />}
    </div>
  )
})
