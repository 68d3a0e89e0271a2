/*
 * Draws the months and the day labels in the header of the chart. It uses the same day indexes and
 * the same `dayPx` as the background, so both line up while scrolling. The months and labels are
 * limited to the drawn days, and the zoom decides which of those days get a label and what it
 * says.
 */
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { memo, useMemo } from 'react'
import { addDays, isMonthStartUTC, isWeekStartUTC, monthBlocks } from './gantt-days.ts'
import { LEFT_COL_WIDTH } from './gantt-sizes.ts'
import { showsToday, type DrawnDays, type Timeline } from './gantt-timeline.ts'

interface GanttAxisProps {
  timeline: Timeline
  drawn: DrawnDays
}

/** Narrower months, in pixels, don't show their name. */
const NARROW_MONTH = 40

/** The header of the chart, with a row for the months and one for the days. */
export const GanttAxis = memo(function GanttAxis({ timeline, drawn: [from, to] }: GanttAxisProps) {
  const { range, zoom, dayPx, todayOffset, totalDays } = timeline
  const locale = useLocale()
  // Creating an `Intl.DateTimeFormat` is slow compared to using it, so the formatters are kept
  // until the locale changes.
  const texts = useMemo(() => {
    const formatter = (options: Intl.DateTimeFormatOptions) => {
      // The days are read in UTC everywhere in the chart. In the local time zone, the start of 1
      // March would be shown as the last day of February to users west of Greenwich.
      const format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' })
      return (day: number) => format.format(day)
    }
    return {
      month: formatter({ month: 'short', year: 'numeric' }),
      weekday: formatter({ weekday: 'short' }),
      monthStart: formatter({ month: 'short', day: 'numeric' }),
    }
  }, [locale])

  const days = Array.from({ length: to - from }, (_, index) => from + index)
  // Labels each day, the first day of each week or the first day of each month, depending on the
  // zoom. If index 0 starts a week, the drawn days 0 to 13 get 14 labels at day zoom, but only
  // those for 0 and 7 at week zoom.
  const labelled = days.filter((index) => {
    const day = addDays(range.start, index)
    return zoom === 'day' || (zoom === 'week' ? isWeekStartUTC(day) : isMonthStartUTC(day))
  })
  // As wide as all days and not just the drawn ones, so that the header has the same scroll width
  // as the rows below it.
  return (
    <div className="relative h-full flex-none" style={{ width: totalDays * dayPx }}>
      {monthBlocks(range, from, to).map((month) => {
        // The name needs more than `NARROW_MONTH`: at 10 pixels per day, a block of 4 days is
        // exactly 40 wide and stays empty, while one of 5 days shows its name.
        const width = (month.to - month.from) * dayPx
        return (
          <div
            key={month.from}
            className="absolute inset-y-0 border-l border-border"
            style={{ left: month.from * dayPx, width }}
          >
            {width > NARROW_MONTH && (
              <span
                className="sticky inline-block max-w-full truncate px-2 text-caption/7 font-medium text-muted-foreground"
                style={{ left: LEFT_COL_WIDTH }}
              >
                {texts.month(month.start)}
              </span>
            )}
          </div>
        )
      })}
      {labelled.map((index) => {
        // At month zoom the label contains the month as well as the day. At the other zooms the
        // day's number is enough, because the row above names the month.
        const day = addDays(range.start, index)
        return (
          <div
            key={index}
            className="absolute bottom-0 flex h-7 flex-col justify-center border-l border-border pl-1 text-micro whitespace-nowrap text-faint-foreground tabular-nums"
            style={{ left: index * dayPx, minWidth: dayPx }}
          >
            {zoom === 'month' ? texts.monthStart(day) : new Date(day).getUTCDate()}
            {zoom === 'day' && <span className="-mt-0.5">{texts.weekday(day)}</span>}
          </div>
        )
      })}
      {showsToday(timeline) && (
        <div className="absolute bottom-0 h-7 w-px bg-brand" style={{ left: todayOffset * dayPx }} />
      )}
    </div>
  )
})
