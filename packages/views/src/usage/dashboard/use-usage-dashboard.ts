import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import {
  aggregateSquadDashboardRows,
  bucketUnknownAgentRows,
  computeDailyTotals,
  mergeAgentDashboardRows,
  RESTRICTED_AGENTS_ROW_ID,
} from '@quorvel/core/usage/agent-usage.ts'
import { dashboardFetchers, dashboardOptions } from '@quorvel/core/usage/dashboard-queries.ts'
import {
  aggregateAgentFailures,
  aggregateDailyErrors,
  aggregateFailureClasses,
  aggregateFailureReasons,
  aggregateSquadFailures,
  aggregateWeeklyErrors,
} from '@quorvel/core/usage/run-failures.ts'
import {
  aggregateDailyTasks,
  aggregateDailyTime,
  aggregateWeeklyTasks,
  aggregateWeeklyTime,
} from '@quorvel/core/usage/run-outcomes.ts'
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { weeksInPeriod } from '@quorvel/core/usage/usage-periods.ts'
import {
  aggregateCostByAgent,
  aggregateByWeek,
  aggregateDailyCost,
  aggregateDailyTokens,
} from '@quorvel/core/usage/usage-sums.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { ALL_PROJECTS, ALL_SQUADS } from './usage-scope.ts'

export interface UsageScope {
  days: number
  project: string
  squad: string
}

const none: never[] = []
const idsOf = (rows: readonly { id: string }[] | undefined) => rows && new Set(rows.map(({ id }) => id))

/** Returns the agents, squads and projects for names and filters. */
export function useUsageDirectory() {
  const ws = useWorkspaceId()
  const { data: agents } = useQuery(agentListOptions(ws))
  const { data: squads } = useQuery(squadListOptions(ws))
  const { data: projects } = useQuery(projectListOptions(ws))
  const agentIds = useMemo(() => idsOf(agents), [agents])
  const squadIds = useMemo(() => idsOf(squads), [squads])
  return { agents: agents ?? none, squads: squads ?? none, projects: projects?.projects ?? none, agentIds, squadIds }
}
export type UsageDirectory = ReturnType<typeof useUsageDirectory>

/** Loads the data of the dashboard with these filters. */
export function useDashboardParts({ days, project, squad }: UsageScope) {
  const ws = useWorkspaceId()
  const tz = useViewingTimezone()
  const scope = [
    ws,
    days,
    project === ALL_PROJECTS ? undefined : project,
    tz,
    squad === ALL_SQUADS ? undefined : squad,
  ] as const
  return {
    tz,
    dailyUsage: useQuery(dashboardOptions('daily-usage', dashboardFetchers['daily-usage'], ...scope)),
    agentUsage: useQuery(dashboardOptions('agent-usage', dashboardFetchers['agent-usage'], ...scope)),
    runTime: useQuery(dashboardOptions('run-time', dashboardFetchers['run-time'], ...scope)),
    dailyRuns: useQuery(dashboardOptions('daily-runs', dashboardFetchers['daily-runs'], ...scope)),
    failures: useQuery(dashboardOptions('failures', dashboardFetchers.failures, ...scope)),
  }
}
type Parts = ReturnType<typeof useDashboardParts>
type Rows<Part extends Exclude<keyof Parts, 'tz'>> = NonNullable<Parts[Part]['data']>

export interface UsageFigures {
  usage: Rows<'dailyUsage'>
  agentUsage: Rows<'agentUsage'>
  runTime: Rows<'runTime'>
  runs: Rows<'dailyRuns'>
}

/** Returns all values for the usage tab. They are only recalculated when the data, the prices or the day change. */
export function useUsageFigures({ usage, agentUsage, runTime, runs }: UsageFigures, days: number, tz: string) {
  const pricings = useCustomPricingStore((state) => state.pricings)
  const today = todayIso(tz)
  /* oxlint-disable react/memo-dependencies, react-hooks/exhaustive-deps -- the calculations also depend on prices and today's date */
  const spend = useMemo(() => {
    const { weekCount, earliestDay } = weeksInPeriod(tz, days)
    const { weeklyTokens, weeklyCostStack } = aggregateByWeek(usage, tz, weekCount, earliestDay)
    return {
      totals: computeDailyTotals(usage),
      dailyTokens: aggregateDailyTokens(usage),
      dailyCost: aggregateDailyCost(usage),
      weeklyTokens,
      weeklyCost: weeklyCostStack,
    }
  }, [usage, days, tz, today, pricings])
  const time = useMemo(() => {
    const { weekCount, earliestDay } = weeksInPeriod(tz, days)
    return {
      seconds: runs.reduce((sum, { total_seconds }) => sum + total_seconds, 0),
      runCount: runs.reduce((sum, { task_count }) => sum + task_count, 0),
      dailyTime: aggregateDailyTime(runs),
      dailyTasks: aggregateDailyTasks(runs),
      weeklyTime: aggregateWeeklyTime(runs, tz, weekCount, earliestDay),
      weeklyTasks: aggregateWeeklyTasks(runs, tz, weekCount, earliestDay),
    }
  }, [runs, days, tz, today])
  const agentRows = useMemo(
    () => mergeAgentDashboardRows(aggregateCostByAgent(agentUsage), runTime),
    [agentUsage, runTime, pricings],
  )
  /* oxlint-enable react/memo-dependencies, react-hooks/exhaustive-deps */
  return { ...spend, ...time, agentRows }
}

/** Returns the rows of the leaderboard. Deleted agents and squads are combined. */
export function useBoardRows(
  { agentUsage, runTime }: UsageFigures,
  agentRows: ReturnType<typeof useUsageFigures>['agentRows'],
  { agentIds, squadIds }: Pick<UsageDirectory, 'agentIds' | 'squadIds'>,
) {
  const pricings = useCustomPricingStore((state) => state.pricings)
  const rows = useMemo(() => bucketUnknownAgentRows(agentRows, agentIds), [agentRows, agentIds])
  const squadRows = useMemo(
    () => aggregateSquadDashboardRows(agentUsage, runTime, agentIds, squadIds),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- the calculations also depend on prices
    [agentUsage, runTime, agentIds, squadIds, pricings],
  )
  const deletedAgentCount = agentIds
    ? agentRows.filter(({ agentId }) => !agentIds.has(agentId) && agentId !== RESTRICTED_AGENTS_ROW_ID).length
    : 0
  return { rows, squadRows, deletedAgentCount }
}

/** Returns all values for the failures tab. */
export function useFailureFigures(
  failures: Rows<'failures'>,
  days: number,
  tz: string,
  squadIds: UsageDirectory['squadIds'],
) {
  const today = todayIso(tz)
  return useMemo(() => {
    const { weekCount, earliestDay } = weeksInPeriod(tz, days)
    const dailyErrors = aggregateDailyErrors(failures)
    return {
      totals: {
        failed: dailyErrors.reduce((sum, { failed }) => sum + failed, 0),
        total: dailyErrors.reduce((sum, { total }) => sum + total, 0),
      },
      dailyErrors,
      weeklyErrors: aggregateWeeklyErrors(failures, tz, weekCount, earliestDay),
      classRows: aggregateFailureClasses(failures),
      reasonRows: aggregateFailureReasons(failures),
      agentRows: aggregateAgentFailures(failures),
      squadRows: aggregateSquadFailures(failures, squadIds),
    }
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- the weeks also depend on today's date
  }, [failures, days, tz, today, squadIds])
}
