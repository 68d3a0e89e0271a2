import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { wakeupKeys } from './keys.ts'

/** Upcoming wakeups of all issues. The server sends no event when they change. */
export const workspaceWakeupSummariesOptions = (ws: string) =>
  queryOptions({
    queryKey: wakeupKeys.summaries(ws),
    queryFn: () => api.listWakeupSummaries(),
    enabled: ws !== '',
  })
