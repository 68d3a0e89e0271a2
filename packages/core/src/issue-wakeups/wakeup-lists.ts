import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { systemWakeupKeys, wakeupKeys } from './keys.ts'

export interface WorkspaceWakeupFilters {
  scope: string
  kind: string
  source: string
  search: string
  agent_id: string
  /** Rows of one page. */
  limit: number
}

/** All rules of the workspace, page by page. No event tells of them. */
export const workspaceWakeupsInfiniteOptions = (ws: string, filters: WorkspaceWakeupFilters) =>
  infiniteQueryOptions({
    queryKey: [...wakeupKeys.workspace(ws), 'pages', filters],
    queryFn: ({ pageParam }) => api.listWorkspaceWakeups({ ...filters, offset: pageParam }),
    initialPageParam: 0,
    getNextPageParam(last, pages) {
      const loaded = pages.reduce((count, { items }) => count + items.length, 0)
      return last.items.length > 0 && loaded < last.total ? loaded : undefined
    },
    enabled: ws !== '',
    refetchInterval: 10_000,
  })

export const issueWakeupsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: wakeupKeys.issue(ws, issueId),
    queryFn: () => api.listIssueWakeups(issueId),
    enabled: ws !== '' && issueId !== '',
  })

export const pausedWakeupsOptions = (ws: string) =>
  queryOptions({ queryKey: wakeupKeys.paused(ws), queryFn: () => api.listPausedWakeups(), enabled: ws !== '' })

export const issueSystemWakeupsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: systemWakeupKeys.issue(ws, issueId),
    queryFn: () => api.listIssueSystemWakeups(issueId),
    enabled: ws !== '' && issueId !== '',
  })

export const workspaceSystemWakeupsOptions = (ws: string) =>
  queryOptions({
    queryKey: systemWakeupKeys.defaults(ws),
    queryFn: () => api.listWorkspaceSystemWakeups(),
    enabled: ws !== '',
  })
