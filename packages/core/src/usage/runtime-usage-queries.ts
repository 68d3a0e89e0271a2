import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

// No event tells of usage, so the figures are read again while they are on screen. Lists ask for each of their runtimes.
const refreshing = { staleTime: 60_000, refetchInterval: 120_000, retry: 1 }

/** A runtime's usage by day and model. The days are those of the time zone. */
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

/** How much of its provider's limits a runtime's account has used. */
export const runtimeRateLimitsOptions = (runtimeId: string) =>
  queryOptions({
    queryKey: ['runtime-rate-limits', runtimeId],
    queryFn: () => api.getRuntimeRateLimits(runtimeId),
    ...refreshing,
  })
