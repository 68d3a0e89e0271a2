import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from './keys.ts'

/** The invitations that wait for the signed-in user's answer. */
export const myInvitationListOptions = () =>
  queryOptions({ queryKey: workspaceKeys.myInvitations(), queryFn: () => api.listMyInvitations() })
