import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import {
  DashboardFailureSchema,
  DashboardRunTimeSchema,
  DashboardUsageSchema,
  type DashboardParams,
} from '../api/endpoints/usage.ts'
import { z } from 'zod'

/** No event tells of new usage, so the figures are fetched again while they are on screen. */
const STALE_TIME = 30_000
const REFETCH_INTERVAL = 60_000

/** A run of an agent that no squad triggered. The server takes it in place of a squad's id. */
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

/** Whether rows may stay on screen while others load: they must be of the same workspace and part. */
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
