import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from './keys.ts'

/** The invitations to a workspace that nobody has answered yet. */
export const invitationListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.invitations(ws),
    queryFn: () => api.listWorkspaceInvitations(ws),
    enabled: ws !== '',
  })

/** Refused to anyone but owners and admins, for whom `enabled` is true. */
export const shareLinkListOptions = (ws: string, enabled: boolean) =>
  queryOptions({
    queryKey: workspaceKeys.shareLinks(ws),
    queryFn: () => api.listShareLinks(ws),
    enabled: enabled && ws !== '',
  })
