import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import {
  DashboardFailureSchema,
  DashboardRunTimeSchema,
  DashboardUsageSchema,
  type DashboardParams,
} from '../api/endpoints/usage.ts'
import { z } from 'zod'

/** There is no event for new usage, so visible data is refetched at an interval. */
const STALE_TIME = 30_000
const REFETCH_INTERVAL = 60_000

/** Pass it instead of a squad's id to request only runs without a squad. */
export const STANDALONE_SQUAD = 'none'

const fetcher =
  <Row extends z.ZodType>(part: string, row: Row) =>
  (params: DashboardParams) =>
    api.fetchDashboardRows(`/api/dashboard/${part}`, params, z.array(row), `GET /api/dashboard/${part}`)

export const dashboardFetchers = {
  'daily-usage': fetcher('daily-usage', DashboardUsageSchema),
  'agent-usage': fetcher('agent-usage', DashboardUsageSchema),
  'run-time': fetcher('run-time', DashboardRunTimeSchema),
  'daily-runs': fetcher('daily-runs', DashboardRunTimeSchema),
  failures: fetcher('failures', DashboardFailureSchema),
}
export type DashboardPart = keyof typeof dashboardFetchers

export const dashboardKey = (
  wsId: string,
  part: DashboardPart,
  days: number,
  projectId: string | undefined,
  tz: string,
  squadId: string | undefined,
) => ['usage-dashboard', wsId, part, days, projectId ?? '', tz, squadId ?? ''] as const

/**
 * Whether the previous rows can stay visible while a query with a new key is loading. This is only the case if both
 * keys belong to the same workspace and section.
 */
export const isSameDashboardScope = (previous: readonly unknown[], next: readonly unknown[]): boolean =>
  previous[1] === next[1] && previous[2] === next[2]

export function dashboardOptions<Row>(
  part: DashboardPart,
  fetchRows: (params: DashboardParams) => Promise<Row[]>,
  wsId: string,
  days: number,
  projectId: string | undefined,
  tz: string,
  squadId?: string,
) {
  const queryKey = dashboardKey(wsId, part, days, projectId, tz, squadId)
  return queryOptions({
    queryKey,
    queryFn: () =>
      fetchRows({ days, tz, ...(projectId && { project_id: projectId }), ...(squadId && { squad_id: squadId }) }),
    enabled: wsId !== '',
    retry: 1,
    staleTime: STALE_TIME,
    refetchInterval: REFETCH_INTERVAL,
    placeholderData: (rows, previous) =>
      previous && isSameDashboardScope(previous.queryKey, queryKey) ? keepPreviousData(rows) : undefined,
  })
}
