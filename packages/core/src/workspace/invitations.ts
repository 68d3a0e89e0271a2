import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { workspaceKeys } from './keys.ts'

/** Open invitations to a workspace. */
export const invitationListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.invitations(ws),
    queryFn: () => api.listWorkspaceInvitations(ws),
    enabled: ws !== '',
  })

/** The workspace's invitation links. Only owners and admins may request them, so pass `enabled: false` for others. */
export const shareLinkListOptions = (ws: string, enabled: boolean) =>
  queryOptions({
    queryKey: workspaceKeys.shareLinks(ws),
    queryFn: () => api.listShareLinks(ws),
    enabled: enabled && ws !== '',
    ...withoutEvents,
  })
