import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { inboxKeys } from './keys.ts'

/** Unread counts of all workspaces of the user. */
export const inboxUnreadSummaryOptions = () =>
  queryOptions({ queryKey: inboxKeys.summary(), queryFn: () => api.getInboxUnreadSummary() })

/** Returns the ids of the workspaces with unread notifications. */
export const unreadWorkspaceIds = (summary: readonly { workspace_id: string; count: number }[]): Set<string> =>
  new Set(summary.flatMap(({ workspace_id, count }) => (count > 0 ? workspace_id : [])))

/**
 * The number of issues in the workspace with an unread notification. Also updated while the window is hidden. 0 without
 * a workspace.
 */
export function useInboxUnreadCount(workspaceId: string | undefined): number {
  const { data } = useQuery({ ...inboxUnreadSummaryOptions(), enabled: Boolean(workspaceId) })
  return data?.find(({ workspace_id }) => workspace_id === workspaceId)?.count ?? 0
}
