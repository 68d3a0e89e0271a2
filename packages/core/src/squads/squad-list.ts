import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** The squads of the current workspace, including archived ones. */
export const squadListOptions = (ws: string) =>
  queryOptions({ queryKey: workspaceKeys.squads(ws), queryFn: () => api.listSquads(), enabled: ws !== '' })
