/*
 * Builds the usage page: filters in the header, and below them either usage figures or failures.
 * The page component holds the filters and the open tab, combines the filters into one scope and
 * loads the data parts for it. It then picks what to show: a load error, a skeleton while data is
 * missing, or the content of the open tab. The content components receive loaded data only, derive
 * their figures from it through hooks and pass these on to cards, charts and lists.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import {
  CappedNumberFlow,
  CompactNumberFlow,
  CurrencyNumberFlow,
  DurationNumberFlow,
} from '@quorvel/ui/components/number-flows.tsx'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { ChartColumn } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { KpiCard } from '../../runtimes/components/kpi-card.tsx'
import { dimsForDays } from '../charts/dim-segmented.tsx'
import { DashboardSkeleton } from '../dashboard/dashboard-skeleton.tsx'
import { ErrorsTab } from '../dashboard/errors-tab.tsx'
import { KpiRow } from '../dashboard/kpi-row.tsx'
import type { GroupBy } from '../dashboard/group-by-switch.tsx'
import { Leaderboard } from '../dashboard/leaderboard.tsx'
import { ProjectFilter, SquadFilter, TimeRangeFilter } from '../dashboard/usage-filters.tsx'
import { ALL_PROJECTS, ALL_SQUADS, effectiveRange } from '../dashboard/usage-scope.ts'
import { UsageTrendCard } from '../dashboard/usage-trend-card.tsx'
import { useDataFreshness } from '../dashboard/use-data-freshness.ts'
import {
  useBoardRows,
  useDashboardParts,
  useFailureFigures,
  useUsageDirectory,
  useUsageFigures,
  type UsageDirectory,
  type UsageFigures,
  type UsageScope,
} from '../dashboard/use-usage-dashboard.ts'

/** The page with usage, costs and failures of agents. */
export default function DashboardPage() {
  const { t } = useT('usage')
  const locale = useLocale()
  // Kept as selected, because the time range filter shows this value. Requests and charts use the
  // result of `effectiveRange` in `scope` instead.
  const [selectedDays, setDays] = useState(30)
  const [project, setProject] = useState(ALL_PROJECTS)
  const [squad, setSquad] = useState(ALL_SQUADS)
  const [tab, setTab] = useState<'usage' | 'errors'>('usage')
  // Differs by tab, so that the two tabs don't share one scroll position. The hook and the
  // `data-tab-scroll-root` attribute must get the same key.
  const scrollKey = `usage:${tab}`
  const restoreScroll = useRestoredScrollRef(scrollKey)
  const scope = { days: effectiveRange(selectedDays), project, squad }
  const directory = useUsageDirectory()
  // Requested for both tabs at once, whichever is open. The tab only decides which parts are
  // waited for and shown.
  const { tz, dailyUsage, agentUsage, runTime, dailyRuns, failures } = useDashboardParts(scope)
  const parts = [dailyUsage, agentUsage, runTime, dailyRuns, failures]
  // Takes the load times of all the parts, also of those that belong to the closed tab.
  const { tzLabel, updatedLabel } = useDataFreshness(
    parts.map(({ dataUpdatedAt }) => dataUpdatedAt),
    tz,
    locale,
  )

  // Only parts of the open tab can replace it with an error. If the failures can't be loaded, the
  // usage tab still shows its figures.
  const shown = tab === 'usage' ? [dailyUsage, agentUsage, runTime, dailyRuns] : [failures]
  // Goes through `parts` and not `shown`, so one click also reloads a failed part of the other
  // tab. Parts without an error are left alone. The promises are dropped because the outcome comes
  // back through the query results.
  const retry = () => {
    for (const part of parts) if (part.isError) void part.refetch()
  }
  // Returns undefined while data is missing, which the `??` below turns into the skeleton. A value
  // such as false would pass through `??` and leave the space empty. An error counts only without
  // data: when a later reload fails, the figures loaded before stay visible.
  const content = (): ReactNode => {
    // Don't show zeros for data that couldn't be loaded.
    if (shown.some(({ data, isError }) => isError && !data)) return <LoadFailure onRetry={retry} />
    if (tab === 'errors')
      return failures.data && <FailuresContent failures={failures.data} {...{ scope, tz, directory }} />
    // Waits for all four parts, because the figures combine them. Showing some earlier would
    // present incomplete totals as final ones.
    if (!dailyUsage.data || !agentUsage.data || !runTime.data || !dailyRuns.data) return undefined
    const figures = {
      usage: dailyUsage.data,
      agentUsage: agentUsage.data,
      runTime: runTime.data,
      runs: dailyRuns.data,
    }
    return <UsageContent {...{ figures, scope, tz, directory }} />
  }

  return (
    <div className="flex h-full flex-col">
      <PageHeader>
        <div className="flex min-w-0 items-center gap-2">
          <ChartColumn size={16} className="flex-none text-muted-foreground" />
          <h1 className="truncate text-title-sm">{t(($) => $.page.tab_usage)}</h1>
          <span className="truncate text-caption text-faint-foreground tabular-nums">
            {[tzLabel, updatedLabel && t(($) => $.page.updated, { time: updatedLabel })].filter(Boolean).join(' · ')}
          </span>
        </div>
        <div className="flex min-w-0 items-center">
          <TimeRangeFilter days={selectedDays} onChange={setDays} />
          <ProjectFilter projects={directory.projects} projectValue={project} onProjectChange={setProject} />
          <SquadFilter squads={directory.squads} squadValue={squad} onSquadChange={setSquad} />
        </div>
      </PageHeader>
      <div ref={restoreScroll} data-tab-scroll-root={scrollKey} className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex max-w-260 flex-col gap-4 p-4">
          <Segmented
            label={t(($) => $.page.tabs_label)}
            value={tab}
            onChange={setTab}
            options={[
              { value: 'usage', label: t(($) => $.page.tab_usage) },
              { value: 'errors', label: t(($) => $.page.tab_errors) },
            ]}
          />
          {content() ?? <DashboardSkeleton />}
        </div>
      </div>
    </div>
  )
}

/**
 * Stands in for the whole tab content, even if just one of its parts failed, since the remaining
 * figures would be misleading alone.
 */
function LoadFailure({ onRetry }: { onRetry: () => void }) {
  const { t } = useT('usage')
  return (
    <LoadFailed
      title={t(($) => $.page.load_failed)}
      description={t(($) => $.page.load_failed_hint)}
      retryLabel={t(($) => $.page.try_again)}
      onRetry={onRetry}
    />
  )
}

/**
 * What both tabs need besides their own data.
 */
interface ContentProps {
  scope: UsageScope
  tz: string
  directory: UsageDirectory
}

/**
 * Mounted only once its four parts have loaded. The skeleton, an error or the other tab unmounts
 * it, and the grouping then starts again with agents.
 */
function UsageContent({ figures, scope, tz, directory }: ContentProps & { figures: UsageFigures }) {
  const { t } = useT('usage')
  const locales = useLocale()
  // When the filter names a squad, the leaderboard gets no change handler, so the grouping can't
  // be switched. The value chosen before is kept meanwhile.
  const [groupBy, setGroupBy] = useState<GroupBy>('agent')
  // Whatever is not named here lands in `series` and is spread into the trend card, so a field
  // added to the hook's result reaches that card too.
  const { totals, seconds, runCount, agentRows, ...series } = useUsageFigures(figures, scope.days, tz)
  // Starts from the agent rows computed above, so the leaderboard and the cards rest on the same
  // figures.
  const board = useBoardRows(figures, agentRows, directory)
  // The token card adds up all four kinds, cached ones included: 1,000 input, 200 output, 5,000
  // read and 300 written give 6,500.
  const { input, output, cacheRead, cacheWrite, cost } = totals
  const lessThanMinuteLabel = t(($) => $.page.less_than_minute)
  // The run count gets `Infinity` as its maximum, so it is never capped.
  return (
    <>
      <KpiRow>
        <KpiCard label={t(($) => $.page.kpi_cost)} value={<CurrencyNumberFlow value={cost} locales={locales} />} />
        <KpiCard
          label={t(($) => $.page.kpi_tokens)}
          value={<CompactNumberFlow value={input + output + cacheRead + cacheWrite} locales={locales} />}
        />
        <KpiCard
          label={t(($) => $.page.kpi_time)}
          value={<DurationNumberFlow {...{ seconds, lessThanMinuteLabel, locales }} />}
        />
        <KpiCard
          label={t(($) => $.page.kpi_runs)}
          value={<CappedNumberFlow value={runCount} max={Infinity} locales={locales} />}
        />
      </KpiRow>
      <UsageTrendCard {...series} allowedDims={dimsForDays(scope.days)} lessThanMinuteLabel={lessThanMinuteLabel} />
      <Leaderboard
        {...board}
        agents={directory.agents}
        squads={directory.squads}
        lessThanMinuteLabel={lessThanMinuteLabel}
        groupBy={groupBy}
        onGroupByChange={scope.squad === ALL_SQUADS ? setGroupBy : undefined}
        selectedSquad={directory.squads.find(({ id }) => id === scope.squad)}
      />
    </>
  )
}

/**
 * Takes the type of `failures` from the hook that evaluates them, so the two can't drift apart.
 * Grouping by squad is allowed only while the filter covers all squads.
 */
function FailuresContent({
  failures,
  scope,
  tz,
  directory,
}: ContentProps & { failures: Parameters<typeof useFailureFigures>[0] }) {
  const locales = useLocale()
  const figures = useFailureFigures(failures, scope.days, tz, directory.squadIds)
  return (
    <ErrorsTab
      {...figures}
      days={scope.days}
      allowedDims={dimsForDays(scope.days)}
      agents={directory.agents}
      squads={directory.squads}
      allowSquadGrouping={scope.squad === ALL_SQUADS}
      locales={locales}
    />
  )
}
