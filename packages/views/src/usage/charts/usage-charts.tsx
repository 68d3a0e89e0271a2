/*
 * Provides a daily and a weekly chart each for cost, tokens, time, tasks and errors. Each pair
 * wraps a shared component that picks the series, formats, colors and footer and hands them to
 * `Chart`, which loads the bar chart on demand. The weekly wrappers add a label for partial weeks,
 * which also switches the tooltip to the range of the week. The data must already be grouped by
 * day or week.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { FailureCounts } from '@quorvel/core/usage/run-failures.ts'
import type { RunOutcomes } from '@quorvel/core/usage/run-outcomes.ts'
import type { TokenBuckets } from '@quorvel/core/usage/usage-cost.ts'
import type { DayShell, WeekShell } from '@quorvel/core/usage/usage-periods.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { lazy, Suspense } from 'react'
import { formatTokens } from '../format-usage.ts'
import {
  activeFailureClasses,
  formatRate,
  useBucketConfig,
  useFailureClassConfig,
  useOutcomeConfig,
  useTimeConfig,
} from './chart-config.ts'
import type { ChartEntry } from './chart-container.tsx'
import type { SeriesBarChartProps } from './series-bar-chart.tsx'

/**
 * Created once for the module. A `lazy` call inside a component would create a new component on
 * each render, and so remount the chart.
 */
const SeriesBarChart = lazy(() => import('./series-bar-chart.tsx'))

/**
 * The placeholder has the aspect ratio of the real chart, so that the page doesn't jump when the
 * chart is loaded.
 */
const Chart = (props: SeriesBarChartProps) => (
  <Suspense fallback={<Skeleton className="aspect-3/1 w-full" />}>
    <SeriesBarChart {...props} />
  </Suspense>
)

interface Daily<Sums> {
  data: readonly (DayShell & Sums)[]
}
interface Weekly<Sums> {
  data: readonly (WeekShell & Sums)[]
}
/**
 * Fits both kinds of entries, so that one component can draw days and weeks.
 */
interface Either<Sums> {
  data: readonly ((DayShell | WeekShell) & Sums)[]
  partialWeekLabel?: SeriesBarChartProps['partialWeekLabel']
}

/**
 * The names are fields of the data, and their order is that of the stack: `input` is at the
 * bottom, `cacheWrite` at the top.
 */
const bucketKeys = ['input', 'output', 'cacheRead', 'cacheWrite']
const outcomeKeys = ['completed', 'cancelled', 'failed']

/**
 * Returns a footer that adds up the segments of the hovered bar. Values that aren't numbers count
 * as 0, so 1.5, 2 and undefined give 3.5.
 */
function useTotal(format: (sum: number) => string) {
  const { t } = useT('runtimes')
  return (entries: readonly ChartEntry[]) =>
    `${t(($) => $.charts.tooltip_total)} ${format(
      entries.reduce((sum, { value }) => sum + (typeof value === 'number' ? value : 0), 0),
    )}`
}

/**
 * For cost and tokens, whose texts are in `runtimes`. The other weekly charts use
 * `usePartialWeekLabel`, which reads from `usage`.
 */
function useRuntimeWeekLabel() {
  const { t } = useT('runtimes')
  return (range: string, covered: number) => t(($) => $.usage.weekly_partial_label, { range, covered })
}

function usePartialWeekLabel() {
  const { t } = useT('usage')
  return (range: string, covered: number) => t(($) => $.weekly.partial_label, { range, covered })
}

/**
 * For tooltips and totals, where 3.456 becomes $3.46. The ticks of the cost axis aren't rounded to
 * cents.
 */
const dollars = (value: number) => `$${value.toFixed(2)}`

function CostChart(props: Either<TokenBuckets>) {
  const [config, footer] = [useBucketConfig(), useTotal(dollars)]
  return (
    <Chart
      series={bucketKeys}
      formatTick={(value) => `$${value}`}
      formatValue={dollars}
      {...{ config, footer }}
      {...props}
    />
  )
}
export const DailyCostChart = (props: Daily<TokenBuckets>) => <CostChart {...props} />
/**
 * The hook runs while this wrapper renders, so it must stay unconditional.
 */
export const WeeklyCostChart = (props: Weekly<TokenBuckets>) => (
  <CostChart partialWeekLabel={useRuntimeWeekLabel()} {...props} />
)

function TokensChart(props: Either<TokenBuckets>) {
  const locale = useLocale()
  // The total is written in full for the locale, while ticks and segments use `formatTokens`.
  const [config, footer] = [useBucketConfig(), useTotal((sum) => sum.toLocaleString(locale))]
  return (
    <Chart
      series={bucketKeys}
      formatTick={formatTokens}
      formatValue={formatTokens}
      {...{ config, footer }}
      {...props}
    />
  )
}
export const DailyTokensChart = (props: Daily<TokenBuckets>) => <TokensChart {...props} />
export const WeeklyTokensChart = (props: Weekly<TokenBuckets>) => (
  <TokensChart partialWeekLabel={useRuntimeWeekLabel()} {...props} />
)

interface TimeFormats {
  formatY: (seconds: number) => string
  formatTooltip: (seconds: number) => string
}
/**
 * Has no footer, since the total of a single series would repeat its value.
 */
function TimeChart({ formatY, formatTooltip, ...props }: Either<{ totalSeconds: number }> & TimeFormats) {
  const config = useTimeConfig()
  return <Chart series={['totalSeconds']} formatTick={formatY} formatValue={formatTooltip} config={config} {...props} />
}
export const DailyTimeChart = (props: Daily<{ totalSeconds: number }> & TimeFormats) => <TimeChart {...props} />
export const WeeklyTimeChart = (props: Weekly<{ totalSeconds: number }> & TimeFormats) => (
  <TimeChart partialWeekLabel={usePartialWeekLabel()} {...props} />
)

function TasksChart(props: Either<RunOutcomes>) {
  const locale = useLocale()
  const [config, footer] = [useOutcomeConfig(), useTotal((sum) => sum.toLocaleString(locale))]
  return <Chart series={outcomeKeys} wholeNumbers formatValue={String} {...{ config, footer }} {...props} />
}
export const DailyTasksChart = (props: Daily<RunOutcomes>) => <TasksChart {...props} />
export const WeeklyTasksChart = (props: Weekly<RunOutcomes>) => (
  <TasksChart partialWeekLabel={usePartialWeekLabel()} {...props} />
)

function ErrorsChart(props: Either<FailureCounts>) {
  const { t } = useT('usage')
  const config = useFailureClassConfig()
  // The failure rate of the whole bar, regardless of the hovered failure class.
  const rate = ([entry]: readonly ChartEntry[]) => {
    // The payload holds the counts of the whole day or week, so any entry of the bar would do.
    const { failed = 0, total = 0 } = (entry?.payload ?? {}) as Partial<FailureCounts>
    return entry && `${t(($) => $.errors.tooltip_rate)} ${formatRate(failed, total)}`
  }
  // The segments come from the data instead of a fixed list, so they can differ between periods.
  return (
    <Chart
      series={activeFailureClasses(props.data)}
      wholeNumbers
      formatValue={String}
      config={config}
      footer={rate}
      {...props}
    />
  )
}
export const DailyErrorsChart = (props: Daily<FailureCounts>) => <ErrorsChart {...props} />
export const WeeklyErrorsChart = (props: Weekly<FailureCounts>) => (
  <ErrorsChart partialWeekLabel={usePartialWeekLabel()} {...props} />
)
