/*
 * Builds the query for one page of hosted machines, which polls while a machine on that page is
 * between two states.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { cloudRuntimeKeys } from './keys.ts'

/**
 * Must be lower case, because the status is lowercased before the lookup.
 */
const pendingStatuses = new Set(['launching', 'pending', 'starting', 'stopping', 'rebooting', 'terminating'])

/** Whether a hosted machine is changing its state. */
export const isCloudRuntimeNodePending = (status: string): boolean => pendingStatuses.has(status.toLowerCase())

/** One page of the hosted machines. */
export const cloudRuntimeNodeListOptions = (
  ws: string,
  { limit = 20, offset = 0 }: { limit?: number; offset?: number } = {},
) =>
  queryOptions({
    queryKey: [...cloudRuntimeKeys.nodes(ws), { limit, offset }],
    queryFn: () => api.listCloudRuntimeNodes({ limit, offset }),
    enabled: ws !== '',
    staleTime: 15_000,
    // Decided anew from the latest data, so polling every 5 seconds ends once the page has
    // settled.
    refetchInterval: ({ state }) =>
      state.data?.some(({ status }) => isCloudRuntimeNodePending(status)) ? 5000 : false,
  })
