import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { wakeupKeys } from './keys.ts'

/** How many wakeups each issue has ahead of it. No event tells of them. */
export const workspaceWakeupSummariesOptions = (ws: string) =>
  queryOptions({
    queryKey: wakeupKeys.summaries(ws),
    queryFn: () => api.listWakeupSummaries(),
    enabled: ws !== '',
  })
