import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from './keys.ts'

/** The workspaces of the signed-in user. */
export const workspaceListOptions = () =>
  queryOptions({ queryKey: workspaceKeys.list(), queryFn: () => api.listWorkspaces() })
