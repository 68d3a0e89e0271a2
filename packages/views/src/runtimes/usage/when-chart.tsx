/*
 * Draws the usage over time as daily bars, weekly bars or a calendar, for either cost or tokens.
 * Daily sums come from the rows of the selected period, while weekly sums and the calendar use all
 * loaded rows. Both sets of sums have the same shape, so the choice of metric and dimension only
 * picks which one to show. If the picked one adds up to nothing, an explanation takes the place of
 * the chart.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import { collectUnmappedModels, type UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { aggregateByWeek, aggregateDailyCost, aggregateDailyTokens, tokensIn } from '@quorvel/core/usage/usage-sums.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Toggle } from '@quorvel/ui/components/toggle.tsx'
import { ChartColumn } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ChartLegend } from '../../usage/charts/chart-legend.tsx'
import { dimsForDays, DimSegmented, useDimension } from '../../usage/charts/dim-segmented.tsx'
import {
  DailyCostChart,
  DailyTokensChart,
  WeeklyCostChart,
  WeeklyTokensChart,
} from '../../usage/charts/usage-charts.tsx'
import { DashboardCard } from '../../usage/dashboard/dashboard-card.tsx'
import { ActivityHeatmap } from './activity-heatmap.tsx'

interface WhenChartProps {
  /** All loaded rows. The calendar and the first week also show days before the selected period. */
  usage: readonly UsageRow[]
  /** The rows of the selected period. */
  filtered: readonly UsageRow[]
  days: number
  tz: string
}

/** Chart of the cost or tokens over time, as bars or as a calendar. */
export function WhenChart({ usage, filtered, days, tz }: WhenChartProps) {
  const { t } = useT('runtimes')
  const { t: ofUsage } = useT('usage')
  // Not used for drawing, but a dependency of both sums, whose costs would otherwise stay as they
  // were after a price is saved.
  const pricings = useCustomPricingStore((state) => state.pricings)
  const [metric, setMetric] = useState<'cost' | 'tokens'>('cost')
  // The dimensions on offer depend on the period, so the same list goes to both the hook and the
  // switch.
  const dims = dimsForDays(days)
  const [dimension, setDimension] = useDimension(dims)
  const [isHeatmap, setHeatmap] = useState(false)
  // Makes the weeks recompute when a render falls on a new day, though the rows are unchanged.
  const today = todayIso(tz)
  /* oxlint-disable react/memo-dependencies, react-hooks/exhaustive-deps -- prices and today's date are read inside the sums */
  const daily = useMemo(
    () => ({ cost: aggregateDailyCost(filtered), tokens: aggregateDailyTokens(filtered) }),
    [filtered, pricings],
  )
  const weekly = useMemo(() => {
    // Rounds up so that the weeks cover the whole period: 7 days give 1 week, 30 give 5 and 90
    // give 13. All rows are passed because the first of these weeks can begin before the period
    // does, and with only the filtered rows its bar would be too low. At least one week is
    // requested.
    const { weeklyCostStack, weeklyTokens } = aggregateByWeek(usage, tz, Math.max(1, Math.ceil(days / 7)))
    // Renamed to match `daily`, so that `shown` below can be either of them.
    return { cost: weeklyCostStack, tokens: weeklyTokens }
  }, [usage, tz, days, today, pricings])
  /* oxlint-enable react/memo-dependencies, react-hooks/exhaustive-deps */
  const isDaily = dimension === 'daily'
  const shown = isDaily ? daily : weekly
  // `every` is true for an empty list, so no entries count as empty too. Cost and tokens are
  // tested separately, because a period can have many tokens and still cost 0, for example if no
  // model has a price.
  const isEmpty =
    metric === 'cost'
      ? shown.cost.every(({ total }) => total === 0)
      : shown.tokens.every(({ input, output, cacheRead, cacheWrite }) => input + output + cacheRead + cacheWrite === 0)

  // The calendar hides the switches for metric and dimension, but their state lives in this
  // component, so the earlier choice is back when the calendar is turned off.
  return (
    <DashboardCard
      title={t(($) => $.usage.when_title)}
      controls={
        <>
          {!isHeatmap && (
            <>
              <Segmented
                label={ofUsage(($) => $.daily.metric_label)}
                value={metric}
                onChange={setMetric}
                options={[
                  { value: 'cost', label: t(($) => $.usage.daily_metric_cost) },
                  { value: 'tokens', label: t(($) => $.usage.daily_metric_tokens) },
                ]}
              />
              <DimSegmented allowed={dims} value={dimension} onChange={setDimension} />
            </>
          )}
          <Toggle size="sm" pressed={isHeatmap} onPressedChange={setHeatmap}>
            {t(($) => $.usage.when_tab_heatmap)}
          </Toggle>
        </>
      }
    >
      {isHeatmap ? (
        <>
          <p className="text-caption text-muted-foreground">{t(($) => $.usage.heatmap_caption)}</p>
          <ActivityHeatmap usage={usage} tz={tz} />
        </>
      ) : (
        <>
          <ChartLegend includeCacheRead />
          {isEmpty ? (
            <EmptyChartState rows={filtered} />
          ) : metric === 'cost' ? (
            isDaily ? (
              <DailyCostChart data={daily.cost} />
            ) : (
              <WeeklyCostChart data={weekly.cost} />
            )
          ) : isDaily ? (
            <DailyTokensChart data={daily.tokens} />
          ) : (
            <WeeklyTokensChart data={weekly.tokens} />
          )}
        </>
      )}
    </DashboardCard>
  )
}

/** Explains why a chart has no bars. */
function EmptyChartState({ rows }: { rows: readonly UsageRow[] }) {
  const { t } = useT('runtimes')
  const unmapped = collectUnmappedModels(rows)
  // The order of the reasons matters. Without tokens, prices are beside the point, so that is
  // ruled out first. Then missing prices are named with their models, and only if there are none
  // is the cost said to be really zero.
  return (
    <div className="flex aspect-3/1 flex-col items-center justify-center gap-1 rounded-lg border border-dashed border-border p-4 text-center text-muted-foreground">
      <ChartColumn aria-hidden className="mb-1 size-5" />
      {rows.every((row) => tokensIn(row) === 0) ? (
        t(($) => $.usage.empty_no_usage)
      ) : unmapped.length > 0 ? (
        <>
          <span>{t(($) => $.usage.empty_pricing_missing)}</span>
          <span className="max-w-full font-mono text-caption wrap-anywhere">{unmapped.join(', ')}</span>
          <span className="text-caption">{t(($) => $.usage.empty_pricing_hint)}</span>
        </>
      ) : (
        t(($) => $.usage.empty_zero_cost)
      )}
    </div>
  )
}
