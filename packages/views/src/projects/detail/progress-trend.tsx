/*
 * Draws a project's progress over time and puts the forecast into words. The chart leaves all
 * calculation to trendGeometry, which turns the history, the forecast and the due date into
 * positions within a box of CHART_W by CHART_H, and only draws the result. The day labels are HTML
 * below the SVG, because the drawing is stretched to the available width and would distort text.
 * They convert the same x positions to percentages, which keeps them under their lines.
 */
import type { ProjectProgressDetail } from '@quorvel/core/api/endpoints/projects.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ProjectProgress } from '@quorvel/core/types/project.ts'
import { useCallback, type ReactNode } from 'react'
import { CHART_H, CHART_TOP, CHART_W, daysBetween, trendGeometry } from './trend-geometry.ts'

/**
 * Returns the date string unchanged if formatting it gives an empty result. The returned function
 * stays the same until the locale changes, so it can be used as a dependency of hooks.
 */
export function useFormatDay(): (date: string) => string {
  const locale = useLocale()
  return useCallback((date) => formatDateOnly(date, { month: 'short', day: 'numeric' }, locale) || date, [locale])
}

interface ProgressTrendProps extends Pick<ProjectProgressDetail, 'history' | 'forecast'> {
  dueDate: string | null | undefined
}

/** Chart of a project's progress so far, with a forecast of when it will be completed. */
export function ProgressTrend({ history, forecast, dueDate }: ProgressTrendProps) {
  const { t } = useT('projects')
  const formatDay = useFormatDay()
  // The history must have at least one entry, as its first date labels the left end of the axis.
  // ProjectProgressSection renders the chart only from two entries on.
  const chart = trendGeometry({ history, forecast, dueDate })
  const { lines, areas, due } = chart
  // The box is scaled by different factors across and down. Without the non-scaling stroke, the
  // thickness of a line would depend on its direction.
  const line = { fill: 'none', vectorEffect: 'non-scaling-stroke' } as const
  // A dashed vertical line over the height of the chart, used to mark the forecast completion and
  // the due date.
  const upright = (x: number) => ({ x1: x, x2: x, y1: CHART_TOP, y2: CHART_H, strokeDasharray: '2 2', ...line })
  return (
    <figure role="img" aria-label={t(($) => $.detail.progress_panel.chart_label)} className="mt-3">
      <svg
        aria-hidden
        viewBox={`0 0 ${CHART_W} ${CHART_H}`}
        preserveAspectRatio="none"
        className="block h-18 w-full overflow-visible"
      >
        <line x1={0} x2={CHART_W} y1={CHART_H} y2={CHART_H} {...line} className="stroke-border" />
        <polygon points={areas.started} className="fill-warning/22" />
        <polygon points={areas.completed} className="fill-info/22" />
        <polyline points={lines.scope} {...line} strokeWidth={1.5} className="stroke-muted-foreground" />
        <polyline points={lines.begun} {...line} strokeWidth={1.5} className="stroke-warning" />
        <polyline points={lines.completed} {...line} strokeWidth={2} className="stroke-info" />
        {chart.forecast && (
          <>
            <line
              x1={chart.forecast.from.x}
              y1={chart.forecast.from.y}
              x2={chart.forecast.x}
              y2={chart.forecast.to}
              {...line}
              strokeWidth={1.5}
              strokeDasharray="3 3"
              className="stroke-info"
            />
            <line {...upright(chart.forecast.x)} className="stroke-info/50" />
          </>
        )}
        {due && <line {...upright(due.x)} className="stroke-destructive/70" />}
      </svg>
      <div aria-hidden className="relative mt-1 h-4 text-micro text-faint-foreground tabular-nums">
        <span className="absolute left-0">{formatDay(history[0]!.date)}</span>
        {chart.namesToday && <AxisLabel x={chart.todayX}>{t(($) => $.detail.progress_panel.chart_today)}</AxisLabel>}
        {due && (
          <AxisLabel x={due.x} className="text-destructive">
            {formatDay(due.date)}
          </AxisLabel>
        )}
      </div>
    </figure>
  )
}

interface AxisLabelProps {
  x: number
  className?: string
  children: ReactNode
}

/**
 * Places a label below its position on the time axis. Near the right edge, the label is aligned with the edge so that
 * it isn't cut off.
 */
const AxisLabel = ({ x, className, children }: AxisLabelProps) => {
  // A label at 84% of the width is centred on its position, while one at 85% or beyond drops the
  // position and sticks to the right edge.
  const isAtEdge = x >= CHART_W * 0.85
  return (
    <span
      className={className}
      style={{
        position: 'absolute',
        whiteSpace: 'nowrap',
        ...(isAtEdge ? { right: 0 } : { left: `${(x / CHART_W) * 100}%`, transform: 'translateX(-50%)' }),
      }}
    >
      {children}
    </span>
  )
}

interface ForecastNoteProps extends ProgressTrendProps {
  progress: Pick<ProjectProgress, 'scope' | 'completed'>
}

/** Says when the project will be completed if work continues at the current pace. */
export function ForecastNote({ progress, history, forecast, dueDate }: ForecastNoteProps) {
  const { t } = useT('projects')
  const formatDay = useFormatDay()
  // Nothing is left to forecast. This also covers a scope of 0 with 0 completed.
  if (progress.completed >= progress.scope) return null
  const text = () => {
    // A missing forecast is mentioned only if there are at least two entries of history. With
    // fewer, there is no note at all.
    if (!forecast) return history.length < 2 ? null : t(($) => $.detail.progress_panel.forecast_none)
    const date = formatDay(forecast.completion_date)
    if (!dueDate) return t(($) => $.detail.progress_panel.forecast_no_due, { date })
    // Positive if the forecast completion lies before the due date. Completion 3 days early gives
    // 3 and the "ahead" text; completion 2 days late gives -2, which is negated below so that the
    // text counts 2 days.
    const slack = daysBetween(forecast.completion_date, dueDate)
    if (slack > 0) return t(($) => $.detail.progress_panel.forecast_ahead, { date, count: slack })
    if (slack === 0) return t(($) => $.detail.progress_panel.forecast_on_due, { date })
    return (
      <>
        <span aria-hidden className="mr-1.5 inline-block size-1.5 rounded-full bg-destructive align-middle" />
        {t(($) => $.detail.progress_panel.forecast_behind, { date, count: -slack })}
      </>
    )
  }
  // Null here means that no paragraph is rendered, so no empty gap is left below the chart.
  const note = text()
  return note && <p className="mt-2 text-caption text-pretty text-muted-foreground">{note}</p>
}
