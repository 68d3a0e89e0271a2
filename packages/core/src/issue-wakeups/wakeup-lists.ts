import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { systemWakeupKeys, wakeupKeys } from './keys.ts'

export interface WorkspaceWakeupFilters {
  scope: string
  kind: string
  source: string
  search: string
  agent_id: string
  /** The number of rows on a page. */
  limit: number
}

/** The server sends no event when a rule changes, so visible lists are polled. */
const polled = { ...withoutEvents, refetchInterval: 10_000 }

/** All rules of the workspace, page by page. */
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
    ...polled,
  })

export const issueWakeupsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: wakeupKeys.issue(ws, issueId),
    queryFn: () => api.listIssueWakeups(issueId),
    enabled: ws !== '' && issueId !== '',
    ...polled,
  })

export const pausedWakeupsOptions = (ws: string) =>
  queryOptions({
    queryKey: wakeupKeys.paused(ws),
    queryFn: () => api.listPausedWakeups(),
    enabled: ws !== '',
    ...polled,
  })

/** Number of rules in each scope. The first item is the most recently paused rule. */
export const wakeupCountsOptions = (ws: string) =>
  queryOptions({
    queryKey: wakeupKeys.counts(ws),
    queryFn: () => api.getWakeupCounts(),
    enabled: ws !== '',
    ...polled,
  })

/** The latest runs of one rule. */
export const issueWakeupRunsOptions = (ws: string, issueId: string, wakeupId: string) =>
  queryOptions({
    queryKey: [...wakeupKeys.runs(ws, issueId), wakeupId],
    queryFn: () => api.listIssueWakeupRuns(issueId, wakeupId),
    enabled: ws !== '' && issueId !== '',
    ...polled,
  })

export const issueSystemWakeupsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: systemWakeupKeys.issue(ws, issueId),
    queryFn: () => api.listIssueSystemWakeups(issueId),
    enabled: ws !== '' && issueId !== '',
    ...polled,
  })

export const workspaceSystemWakeupsOptions = (ws: string) =>
  queryOptions({
    queryKey: systemWakeupKeys.defaults(ws),
    queryFn: () => api.listWorkspaceSystemWakeups(),
    enabled: ws !== '',
    ...polled,
  })
