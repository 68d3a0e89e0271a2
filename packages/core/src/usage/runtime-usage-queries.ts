import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

// There is no event for new usage, so visible data is refetched at an interval. The interval is long, because lists
// have a query for each runtime.
const refreshing = { staleTime: 60_000, refetchInterval: 120_000, retry: 1 }

/** A runtime's usage by day and model. Days are in the given time zone. */
export const runtimeUsageOptions = (runtimeId: string, days: number, tz: string) =>
  queryOptions({
    queryKey: ['runtime-usage', runtimeId, days, tz],
    queryFn: () => api.getRuntimeUsage(runtimeId, { days, tz }),
    ...refreshing,
  })

export const runtimeUsageByAgentOptions = (runtimeId: string, days: number, tz: string) =>
  queryOptions({
    queryKey: ['runtime-usage', runtimeId, 'by-agent', days, tz],
    queryFn: () => api.getRuntimeUsageByAgent(runtimeId, { days, tz }),
    ...refreshing,
  })

/** A runtime's current usage of its provider's rate limits. */
export const runtimeRateLimitsOptions = (runtimeId: string) =>
  queryOptions({
    queryKey: ['runtime-rate-limits', runtimeId],
    queryFn: () => api.getRuntimeRateLimits(runtimeId),
    ...refreshing,
  })
