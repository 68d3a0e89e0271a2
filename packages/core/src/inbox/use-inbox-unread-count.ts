import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { inboxKeys } from './keys.ts'

/** Unread notifications of all the user's workspaces. */
export const inboxUnreadSummaryOptions = () =>
  queryOptions({ queryKey: inboxKeys.summary(), queryFn: () => api.getInboxUnreadSummary() })

/** How many issues of the workspace have an unread notification. Counts on while the window is hidden; 0 without a workspace. */
export function useInboxUnreadCount(workspaceId: string | undefined): number {
  const { data } = useQuery({ ...inboxUnreadSummaryOptions(), enabled: Boolean(workspaceId) })
  return data?.find(({ workspace_id }) => workspace_id === workspaceId)?.count ?? 0
}
