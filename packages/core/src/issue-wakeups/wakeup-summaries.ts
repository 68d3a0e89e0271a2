import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { wakeupKeys } from './keys.ts'

/** Upcoming wakeups of all issues. */
export const workspaceWakeupSummariesOptions = (ws: string) =>
  queryOptions({
    queryKey: wakeupKeys.summaries(ws),
    queryFn: () => api.listWakeupSummaries(),
    enabled: ws !== '',
    ...withoutEvents,
  })
