import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from './keys.ts'

/** Open invitations for the signed-in user. */
export const myInvitationListOptions = () =>
  queryOptions({ queryKey: workspaceKeys.myInvitations(), queryFn: () => api.listMyInvitations() })
