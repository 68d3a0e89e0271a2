/*
 * Draws one stacked bar for each entry of `data`, with a tooltip for the hovered bar. The keys in
 * `series` tie the parts together: each one names a field of the entries and the `--color-`
 * variable that fills its segment. Bars of partial weeks are paler, and their tooltip label comes
 * from `partialWeekLabel`.
 */
import type { ReactNode } from 'react'
import { Bar, BarChart, CartesianGrid, Rectangle, XAxis, YAxis, type BarShapeProps } from 'recharts'
import type { ChartConfig } from './chart-config.ts'
import { ChartContainer, ChartTooltip, ChartTooltipContent, type ChartEntry } from './chart-container.tsx'

export interface SeriesBarChartProps {
  data: readonly object[]
  config: ChartConfig
  /** The stacked fields, from the bottom up. */
  series: readonly string[]
  /**
   * Without it, the axis shows the plain numbers.
   */
  formatTick?: (value: number) => string
  formatValue: (value: number) => string
  /**
   * Keeps fractions off the value axis, for counts such as tasks.
   */
  wholeNumbers?: boolean
  /** Only for weeks: returns the label of a week that is only partly in the period. */
  partialWeekLabel?: (range: string, covered: number) => string
  footer?: (entries: readonly ChartEntry[]) => ReactNode
}

/**
 * Takes `payload` out, so that it isn't passed on to the rectangle. A missing or false `partial`
 * means full opacity.
 */
function drawBar({ payload, ...shape }: BarShapeProps) {
  const isPartial = (payload as { partial?: boolean } | undefined)?.partial
  return <Rectangle {...shape} fillOpacity={isPartial ? 0.5 : 1} />
}

/**
 * Spread last into both axes, so a key added here overrides the same key set on an axis.
 */
const axis = { tickLine: false, axisLine: false, tickMargin: 8, tick: { fill: 'var(--muted-foreground)' } }

/** Loaded on first use, because the chart library is large. */
export default function SeriesBarChart({
  data,
  config,
  series,
  formatTick,
  formatValue,
  wholeNumbers = false,
  partialWeekLabel,
  footer,
}: SeriesBarChartProps) {
  // The segments of a stacked bar share one data object, so the first entry is enough to tell
  // whether the week is partial.
  const nameWeek = (range: string, entries: readonly ChartEntry[]) => {
    const week = entries[0]?.payload
    if (!week) return ''
    return week['partial'] ? partialWeekLabel?.(range, Number(week['daysCovered'])) : range
  }
  return (
    <ChartContainer config={config} className="aspect-3/1">
      <BarChart data={[...data]} margin={{ left: 0, right: 0, top: 4, bottom: 0 }}>
        <CartesianGrid vertical={false} />
        <XAxis dataKey="label" interval="preserveStartEnd" minTickGap={16} {...axis} />
        <YAxis width="auto" allowDecimals={!wholeNumbers} tickFormatter={formatTick} {...axis} />
        <ChartTooltip
          isAnimationActive={false}
          cursor={{ fill: 'var(--surface-hover)', stroke: 'none' }}
          content={
            <ChartTooltipContent
              labelKey={partialWeekLabel && 'rangeLabel'}
              formatLabel={partialWeekLabel && nameWeek}
              formatLine={(value, name) => `${formatValue(value)} ${name}`}
              footer={footer}
            />
          }
        />
        {series.map((key, index) => (
          <Bar
            key={key}
            dataKey={key}
            stackId="all"
            fill={`var(--color-${key})`}
            radius={index === series.length - 1 ? [3, 3, 0, 0] : 0}
            shape={drawBar}
            isAnimationActive={false}
          />
        ))}
      </BarChart>
    </ChartContainer>
  )
}
