import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RunOutcomes } from '@quorvel/core/usage/run-outcomes.ts'
import type { TokenBuckets } from '@quorvel/core/usage/usage-cost.ts'
import type { DayShell, WeekShell } from '@quorvel/core/usage/usage-periods.ts'
import type { CostStack } from '@quorvel/core/usage/usage-sums.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { ChartColumn } from 'lucide-react'
import { useState } from 'react'
import { DimSegmented, useDimension, type Dimension } from '../charts/dim-segmented.tsx'
import {
  DailyCostChart,
  DailyTasksChart,
  DailyTimeChart,
  DailyTokensChart,
  WeeklyCostChart,
  WeeklyTasksChart,
  WeeklyTimeChart,
  WeeklyTokensChart,
} from '../charts/usage-charts.tsx'
import { DashboardCard } from './dashboard-card.tsx'

interface Time {
  totalSeconds: number
}

export interface UsageTrendCardProps {
  dailyTokens: readonly (DayShell & TokenBuckets)[]
  weeklyTokens: readonly (WeekShell & TokenBuckets)[]
  dailyCost: readonly (DayShell & CostStack)[]
  weeklyCost: readonly (WeekShell & CostStack)[]
  dailyTime: readonly (DayShell & Time)[]
  weeklyTime: readonly (WeekShell & Time)[]
  dailyTasks: readonly (DayShell & RunOutcomes)[]
  weeklyTasks: readonly (WeekShell & RunOutcomes)[]
  allowedDims: readonly Dimension[]
  lessThanMinuteLabel: string
}

const metrics = ['tokens', 'cost', 'time', 'tasks'] as const
type Metric = (typeof metrics)[number]

const sum = <Row,>(rows: readonly Row[], figure: (row: Row) => number) =>
  rows.reduce((total, row) => total + figure(row), 0)

function isEmpty(metric: Metric, dimension: Dimension, card: UsageTrendCardProps): boolean {
  const isDaily = dimension === 'daily'
  switch (metric) {
    case 'tokens':
      return (
        sum<TokenBuckets>(
          isDaily ? card.dailyTokens : card.weeklyTokens,
          ({ input, output, cacheRead, cacheWrite }) => input + output + cacheRead + cacheWrite,
        ) === 0
      )
    case 'cost':
      return sum<CostStack>(isDaily ? card.dailyCost : card.weeklyCost, ({ total }) => total) === 0
    case 'time':
      return sum<Time>(isDaily ? card.dailyTime : card.weeklyTime, ({ totalSeconds }) => totalSeconds) === 0
    default:
      // A period with only cancelled runs counts as empty.
      return (
        sum<RunOutcomes>(
          isDaily ? card.dailyTasks : card.weeklyTasks,
          ({ completed, failed }) => completed + failed,
        ) === 0
      )
  }
}

function TrendChart({ metric, dimension, ...card }: UsageTrendCardProps & { metric: Metric; dimension: Dimension }) {
  const isDaily = dimension === 'daily'
  const duration = (seconds: number) => formatDuration(seconds, card.lessThanMinuteLabel)
  const times = { formatY: duration, formatTooltip: duration }
  switch (metric) {
    case 'tokens':
      return isDaily ? <DailyTokensChart data={card.dailyTokens} /> : <WeeklyTokensChart data={card.weeklyTokens} />
    case 'cost':
      return isDaily ? <DailyCostChart data={card.dailyCost} /> : <WeeklyCostChart data={card.weeklyCost} />
    case 'time':
      return isDaily ? (
        <DailyTimeChart data={card.dailyTime} {...times} />
      ) : (
        <WeeklyTimeChart data={card.weeklyTime} {...times} />
      )
    case 'tasks':
      return isDaily ? <DailyTasksChart data={card.dailyTasks} /> : <WeeklyTasksChart data={card.weeklyTasks} />
  }
}

/** A chart of the usage over time, with a choice of four values. */
export function UsageTrendCard(props: UsageTrendCardProps) {
  const { t } = useT('usage')
  const [metric, setMetric] = useState<Metric>('tokens')
  const [dimension, setDimension] = useDimension(props.allowedDims)
  return (
    <DashboardCard
      title={t(($) => $[dimension][`title_${metric}`])}
      controls={
        <>
          <Segmented
            label={t(($) => $.daily.metric_label)}
            value={metric}
            onChange={setMetric}
            options={metrics.map((value) => ({ value, label: t(($) => $.daily[`metric_${value}`]) }))}
          />
          <DimSegmented allowed={props.allowedDims} value={dimension} onChange={setDimension} />
        </>
      }
    >
      {isEmpty(metric, dimension, props) ? (
        <div className="flex aspect-3/1 flex-col items-center justify-center gap-2 rounded-lg border border-dashed border-border text-muted-foreground">
          <ChartColumn className="size-5" />
          {t(($) => $.daily.no_data)}
        </div>
      ) : (
        <TrendChart metric={metric} dimension={dimension} {...props} />
      )}
    </DashboardCard>
  )
}
