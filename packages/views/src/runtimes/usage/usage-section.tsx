/*
 * Loads the usage of a runtime once for the longest period and derives the figures on the page
 * from it. `UsageSection` handles loading, failure and emptiness, and `UsageFigures` cuts the rows
 * to the chosen period and the one before, then hands them to the price bar, key figures, charts
 * and daily table. The costs per agent are the exception, as they come from a query of their own.
 * Custom prices are read inside the sums, so components that memoize costs subscribe to the price
 * store and list the prices as a dependency.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { computeDailyTotals } from '@quorvel/core/usage/agent-usage.ts'
import { runtimeUsageByAgentOptions, runtimeUsageOptions } from '@quorvel/core/usage/runtime-usage-queries.ts'
import { estimateCacheSavings, type UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { pctChange, todayIso } from '@quorvel/core/usage/usage-dates.ts'
import {
  aggregateCostByAgent,
  aggregateCostByModel,
  sliceWindow,
  type CostByRow,
} from '@quorvel/core/usage/usage-sums.ts'
import { CompactNumberFlow, CurrencyNumberFlow } from '@quorvel/ui/components/number-flows.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChartColumn, ChevronRight } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { DashboardCard } from '../../usage/dashboard/dashboard-card.tsx'
import { KpiRow } from '../../usage/dashboard/kpi-row.tsx'
import { RankedBar, RankedList, RankedRow } from '../../usage/dashboard/ranked-list.tsx'
import { cacheHitRate, formatTokens, formatUsd } from '../../usage/format-usage.ts'
import { KpiCard } from '../components/kpi-card.tsx'
import { SectionFailure } from '../components/section-failure.tsx'
import { CustomPricingBar } from './custom-pricing.tsx'
import { DailyBreakdownTable } from './daily-breakdown-table.tsx'
import { WhenChart } from './when-chart.tsx'

/** Enough for the longest period and the equally long one before it. Shorter periods are filtered from the same data. */
const LOADED_DAYS = 180
/**
 * The longest period must be at most half of `LOADED_DAYS`, or the comparison with the previous
 * period would lack rows: 2 × 90 = 180.
 */
const PERIODS = [7, 30, 90]

/**
 * Used for both the selected and the previous period, so that their costs are computed alike.
 * Without rows the savings are 0.
 */
const computeTotals = (rows: readonly UsageRow[]) => ({
  ...computeDailyTotals(rows),
  cacheSavings: rows.reduce((sum, row) => sum + estimateCacheSavings(row), 0),
})

/** Shows the tokens and costs of the agents on a runtime. */
export function UsageSection({ runtime }: { runtime: Pick<AgentRuntime, 'id'> }) {
  const { t } = useT('runtimes')
  const tz = useViewingTimezone()
  // Held above the loading and failure states, so the chosen period survives when the figures are
  // unmounted.
  const [days, setDays] = useState(30)
  // The selected period is not part of the query, so switching it needs no request.
  const { data: usage, isPending, refetch } = useQuery(runtimeUsageOptions(runtime.id, LOADED_DAYS, tz))
  if (isPending) return <UsageSkeleton />
  // Tests the data and not the error, because a failed refetch keeps the rows loaded earlier. The
  // failure only replaces the section when there is nothing to show. The pending check has to come
  // first, since the data is missing then too.
  if (!usage) return <SectionFailure text={t(($) => $.usage.load_failed)} onRetry={() => void refetch()} />
  if (usage.length === 0)
    return (
      <ObjectSectionEmpty
        icon={ChartColumn}
        title={t(($) => $.usage.empty_title)}
        description={t(($) => $.usage.empty_hint)}
      />
    )
  return <UsageFigures runtimeId={runtime.id} usage={usage} tz={tz} days={days} onDaysChange={setDays} />
}

const UsageSkeleton = () => (
  <div className="flex flex-col gap-4">
    <Skeleton className="h-16 rounded-card" />
    <Skeleton className="h-64 rounded-card" />
    <Skeleton className="h-40 rounded-card" />
  </div>
)

interface UsageFiguresProps {
  runtimeId: string
  usage: readonly UsageRow[]
  tz: string
  days: number
  onDaysChange: (days: number) => void
}

function UsageFigures({ runtimeId, usage, tz, days, onDaysChange }: UsageFiguresProps) {
  const { t } = useT('runtimes')
  // Saving a custom price changes neither the rows nor the period. This subscription is what
  // renders the figures again and makes the memoized costs recompute.
  const pricings = useCustomPricingStore((state) => state.pricings)
  // A dependency of the window below, so that a render after midnight in the viewing time zone
  // moves the period on, even with the same rows.
  const today = todayIso(tz)
  /* oxlint-disable react/memo-dependencies, react-hooks/exhaustive-deps -- prices and today's date are read inside the sums */
  const { filtered, prevFiltered } = useMemo(() => sliceWindow(usage, days, tz), [usage, days, tz, today])
  // Of the previous period only the cost is needed, for the change shown with the current cost.
  const [totals, previousCost] = useMemo(
    () => [computeTotals(filtered), computeTotals(prevFiltered).cost],
    [filtered, prevFiltered, pricings],
  )
  /* oxlint-enable react/memo-dependencies, react-hooks/exhaustive-deps */
  const period = t(($) => $.usage.period_label)
  // The price bar gets only the rows of the period, so it doesn't warn about models used earlier.
  // The chart also gets all loaded rows, because its weeks and calendar reach further back.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center justify-between gap-4">
        <span className="text-muted-foreground">{period}</span>
        <Segmented
          label={period}
          value={days}
          onChange={onDaysChange}
          options={PERIODS.map((value) => ({ value, label: t(($) => $.usage.period_days, { days: value }) }))}
        />
      </div>
      <CustomPricingBar usage={filtered} />
      <KeyFigures totals={totals} previousCost={previousCost} days={days} />
      <WhenChart usage={usage} filtered={filtered} days={days} tz={tz} />
      <CostByBlock runtimeId={runtimeId} filtered={filtered} days={days} tz={tz} />
      <FoldedRow>
        <DailyBreakdownTable rows={filtered} />
      </FoldedRow>
    </div>
  )
}

interface KeyFiguresProps {
  totals: ReturnType<typeof computeTotals>
  previousCost: number
  days: number
}

function KeyFigures({ totals, previousCost, days }: KeyFiguresProps) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const { input, output, cacheRead, cacheWrite, cost, cacheSavings } = totals
  // Cache reads and writes count towards the total, although the hint below the figure names only
  // input and output.
  const tokens = input + output + cacheRead + cacheWrite
  // Undefined if there is no rate to show, in which case the card has a dash instead of a
  // percentage.
  const hitRate = cacheHitRate(totals)
  // If undefined, the card has no hint. A rise is coloured as a warning and a fall as a success,
  // while 0 keeps the normal colour. Only the plus sign is added by hand, since a negative number
  // brings its own minus.
  const change = pctChange(cost, previousCost)
  return (
    <KpiRow>
      <KpiCard
        label={t(($) => $.usage.kpi_cost_label, { days })}
        value={<CurrencyNumberFlow value={cost} locales={locale} aria-label={formatUsd(cost)} />}
        hint={
          change !== undefined && (
            <span className={cn(change > 0 && 'text-warning', change < 0 && 'text-success')}>
              {t(($) => $.usage.kpi_cost_delta, { sign: change > 0 ? '+' : '', pct: change })}
            </span>
          )
        }
      />
      <KpiCard
        label={t(($) => $.usage.kpi_cache_label, { days })}
        value={<CurrencyNumberFlow value={cacheSavings} locales={locale} aria-label={formatUsd(cacheSavings)} />}
        accent={cacheSavings > 0 ? 'success' : undefined}
        hint={
          hitRate === undefined
            ? '—'
            : t(($) => $.usage.kpi_cache_hint, {
                // Show 100% only if every token came from the cache; 99.6% must not be rounded up.
                pct: hitRate < 1 ? Math.min(99, Math.round(hitRate * 100)) : 100,
                reads: formatTokens(cacheRead),
              })
        }
      />
      <KpiCard
        label={t(($) => $.usage.kpi_tokens_label, { days })}
        value={<CompactNumberFlow value={tokens} locales={locale} aria-label={formatTokens(tokens)} />}
        hint={t(($) => $.usage.kpi_tokens_hint, { input: formatTokens(input), output: formatTokens(output) })}
      />
    </KpiRow>
  )
}

interface CostByBlockProps {
  runtimeId: string
  filtered: readonly UsageRow[]
  days: number
  tz: string
}

/**
 * Ranks the costs by agent or by model. The model ranking is summed from the rows already loaded,
 * while the agent ranking needs its own query, so only that tab has loading and failure states.
 */
function CostByBlock({ runtimeId, filtered, days, tz }: CostByBlockProps) {
  const { t } = useT('runtimes')
  const pricings = useCustomPricingStore((state) => state.pricings)
  const [tab, setTab] = useState<'agent' | 'model'>('agent')
  const isByAgent = tab === 'agent'
  // Runs only while the agent tab is selected, so changing the period on the model tab sends no
  // request for agents.
  const byAgent = useQuery({ ...runtimeUsageByAgentOptions(runtimeId, days, tz), enabled: isByAgent })
  const { data: agents } = useQuery(agentListOptions(useWorkspaceId()))
  // Empty until the agents have loaded. The ranking doesn't wait for them: a row shows the agent's
  // id as long as no name is found, which also covers agents that aren't in the list.
  const names = useMemo(() => new Map(agents?.map(({ id, name }) => [id, name])), [agents])
  // While the agent query has no data this gives an empty list, but the skeleton or the failure is
  // shown in its place, so it doesn't read as "no usage".
  const rows = useMemo(
    () => (isByAgent ? aggregateCostByAgent(byAgent.data ?? []) : aggregateCostByModel(filtered)),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- prices are read inside the sums
    [isByAgent, byAgent.data, filtered, pricings],
  )
  const count = rows.length
  const title = isByAgent ? t(($) => $.usage.cost_by_title_agent) : t(($) => $.usage.cost_by_title_model)
  // The pending and failure checks apply only to the agent tab. A disabled query without data
  // stays pending, so without `isByAgent` the skeleton could cover the model ranking for good.
  return (
    <DashboardCard
      title={title}
      controls={
        <>
          <span className="text-caption text-muted-foreground">
            {isByAgent
              ? byAgent.data && t(($) => $.usage.cost_by_caption_agent, { count })
              : t(($) => $.usage.cost_by_caption_model, { count })}
          </span>
          <Segmented
            label={t(($) => $.usage.cost_by_label)}
            value={tab}
            onChange={setTab}
            options={[
              { value: 'agent', label: t(($) => $.usage.cost_by_tab_agent) },
              { value: 'model', label: t(($) => $.usage.cost_by_tab_model) },
            ]}
          />
        </>
      }
    >
      {isByAgent && byAgent.isPending ? (
        <Skeleton className="h-20" />
      ) : isByAgent && !byAgent.data ? (
        <SectionFailure text={t(($) => $.usage.load_failed)} onRetry={() => void byAgent.refetch()} />
      ) : (
        <CostByList
          name={title}
          subject={isByAgent ? t(($) => $.usage.cost_by_tab_agent) : t(($) => $.usage.cost_by_tab_model)}
          rows={rows}
          renderKey={(key) =>
            isByAgent ? (
              <>
                <ActorAvatar actorType="agent" actorId={key} size="sm" enableHoverCard />
                <span className="truncate">{names.get(key) ?? key}</span>
              </>
            ) : (
              <span className="truncate font-mono text-label font-normal">{key}</span>
            )
          }
        />
      )}
    </DashboardCard>
  )
}

interface CostByListProps {
  name: string
  /** The heading of the first column. */
  subject: string
  /** Sorted by cost, highest first. */
  rows: readonly CostByRow[]
  /**
   * Turns the key of a row into its visible identity. The key is an agent id or a model name,
   * depending on the tab, and the list itself doesn't need to know which.
   */
  renderKey: (key: string) => ReactNode
}

/**
 * Draws each bar against the cost of the first row, which is why the rows must arrive sorted. With
 * costs of 8 and 2, both bars get a maximum of 8.
 */
function CostByList({ name, subject, rows, renderKey }: CostByListProps) {
  const { t } = useT('runtimes')
  const { t: tUsage } = useT('usage')
  // Must stay ahead of the list, because `rows[0]!` below relies on at least one row.
  if (rows.length === 0) return <p className="text-muted-foreground">{t(($) => $.usage.empty_no_usage)}</p>
  // Spread into both the list and each row, so that the headings and the values use the same
  // columns in the same order.
  const figures = {
    columns: (['tokens', 'cost'] as const).map((key) => ({
      key,
      label: tUsage(($) => $.leaderboard[`header_${key}`]),
    })),
    sortKey: 'cost',
  }
  return (
    <RankedList name={name} subject={subject} {...figures}>
      {rows.map(({ key, cost, tokens }) => (
        <RankedRow
          key={key}
          identity={renderKey(key)}
          bar={<RankedBar value={cost} max={rows[0]!.cost} color="var(--chart-1)" />}
          valueOf={(column) => (column.key === 'cost' ? `$${cost.toFixed(2)}` : formatTokens(tokens))}
          {...figures}
        />
      ))}
    </RankedList>
  )
}

/**
 * Mounts its children only while open, so the daily table costs no rendering until someone asks
 * for it. Closing unmounts it, which also drops its scroll position.
 */
function FoldedRow({ children }: { children: ReactNode }) {
  const { t } = useT('runtimes')
  const [isOpen, setOpen] = useState(false)
  return (
    <div className="flex flex-col gap-2">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex h-8 w-fit items-center gap-1 rounded-sm text-muted-foreground hover:text-foreground"
      >
        <ChevronRight
          size={14}
          aria-hidden
          className={cn('transition-[rotate] motion-reduce:transition-none', isOpen && 'rotate-90')}
        />
        {t(($) => $.usage.daily_breakdown_toggle)}
      </button>
      {isOpen && children}
    </div>
  )
}
