import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { runtimeKeys } from './keys.ts'

/**
 * The runtimes of a workspace, or only those of the signed-in user. Pass the slug if the workspace isn't the current
 * one.
 */
export const runtimeListOptions = (ws: string, owner?: 'me', workspaceSlug?: string | null) =>
  queryOptions({
    queryKey: owner ? runtimeKeys.listMine(ws) : runtimeKeys.list(ws),
    queryFn: () => api.listRuntimes({ workspace_id: ws, ...(owner && { owner }) }, workspaceSlug),
    enabled: ws !== '',
    ...withoutEvents,
  })
