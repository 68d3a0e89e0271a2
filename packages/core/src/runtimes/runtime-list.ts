import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { runtimeKeys } from './keys.ts'

/** The runtimes of a workspace, or those of the signed-in person. The slug is for a workspace that the window doesn't show. */
export const runtimeListOptions = (ws: string, owner?: 'me', workspaceSlug?: string | null) =>
  queryOptions({
    queryKey: owner ? runtimeKeys.listMine(ws) : runtimeKeys.list(ws),
    queryFn: () => api.listRuntimes({ workspace_id: ws, ...(owner && { owner }) }, workspaceSlug),
    enabled: ws !== '',
  })
