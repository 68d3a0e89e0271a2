import { useT } from '@quorvel/core/lib/use-t.ts'
import { FAILURE_CLASSES, type FailureClass } from '@quorvel/core/usage/failure-classes.ts'

/** The series of a chart, in stacking order from the bottom up. */
export type ChartConfig = Record<string, { label: string; color: string }>

/** Each kind of token has the same colour in all charts and legends. */
export const BUCKET_COLOR = {
  input: 'var(--chart-1)',
  output: 'var(--chart-2)',
  cacheRead: 'var(--chart-4)',
  cacheWrite: 'var(--chart-3)',
}

export const FAILURE_CLASS_COLOR: Record<FailureClass, string> = {
  auth: 'var(--chart-4)',
  rate_limit: 'var(--chart-3)',
  timeout: 'var(--chart-2)',
  provider: 'var(--chart-1)',
  runtime: 'var(--chart-5)',
  agent: 'var(--chart-6)',
  other: 'var(--chart-others)',
}

export function useBucketConfig(): ChartConfig {
  const { t } = useT('runtimes')
  return {
    input: { label: t(($) => $.usage.legend_input), color: BUCKET_COLOR.input },
    output: { label: t(($) => $.usage.legend_output), color: BUCKET_COLOR.output },
    cacheRead: { label: t(($) => $.usage.legend_cache_read), color: BUCKET_COLOR.cacheRead },
    cacheWrite: { label: t(($) => $.usage.legend_cache_write), color: BUCKET_COLOR.cacheWrite },
  }
}

export function useTimeConfig(): ChartConfig {
  const { t } = useT('usage')
  return { totalSeconds: { label: t(($) => $.series.time), color: 'var(--chart-2)' } }
}

export function useOutcomeConfig(): ChartConfig {
  const { t } = useT('usage')
  return {
    completed: { label: t(($) => $.series.completed), color: 'var(--chart-2)' },
    cancelled: { label: t(($) => $.series.cancelled), color: 'var(--chart-others)' },
    failed: { label: t(($) => $.series.failed), color: 'var(--destructive)' },
  }
}

export function useFailureClassLabel(): (failureClass: FailureClass) => string {
  const { t } = useT('usage')
  return (failureClass) => t(($) => $.errors.class[failureClass])
}

export function useFailureClassConfig(): ChartConfig {
  const labelOf = useFailureClassLabel()
  return Object.fromEntries(
    FAILURE_CLASSES.map((name) => [name, { label: labelOf(name), color: FAILURE_CLASS_COLOR[name] }]),
  )
}

/** Returns the label of a series. `key` can also be the label itself. */
export const labelOf = (config: ChartConfig, key: string): string => config[key]?.label ?? key

/** The failure classes that occur in any of the rows. */
export const activeFailureClasses = (rows: readonly Record<FailureClass, number>[]): FailureClass[] =>
  FAILURE_CLASSES.filter((name) => rows.some((row) => row[name] > 0))

/** Formats a failure rate as "12.5%", or as a dash if there were no runs. */
export function formatRate(failed: number, total: number): string {
  if (total <= 0) return '—'
  const percent = (failed / total) * 100
  return `${percent > 0 && percent < 10 ? Number(percent.toFixed(1)) : Math.round(percent)}%`
}
