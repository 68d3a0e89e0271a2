import { infiniteQueryOptions, type Query, type QueryKey, queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { archivedInboxQuery } from '../filters/archived-inbox-query.ts'
import { EMPTY_INBOX_FILTERS, type InboxFilters } from '../filters/inbox-filters.ts'
import { inboxKeys } from '../keys.ts'
import { mapArchivedInboxCache } from './patch-lists.ts'

/**
 * Keeps the rows of the previous filters visible until the new response arrives, but never those of another workspace.
 */
const isSameWorkspace = (previousKey: QueryKey | undefined, ws: string): boolean => previousKey?.[1] === ws

const heldIn =
  (ws: string, groupId?: string) =>
  <Data>(previous: Data | undefined, query?: Pick<Query, 'queryKey'>): Data | undefined => {
    const isKept = isSameWorkspace(query?.queryKey, ws) && (!groupId || query?.queryKey.includes(groupId))
    return isKept ? previous : undefined
  }

const isArchived = ({ archived }: InboxItem) => archived !== false

/** Removes notifications that are being restored. Returns the same data if there are none. */
const withoutRestored = <Data>(data: Data): Data =>
  mapArchivedInboxCache(data, (items) => (items.every(isArchived) ? items : items.filter(isArchived)))

/** The archived notifications that match the filters, in pages. The server applies the filters. */
export const archivedInboxPagesOptions = (ws: string, filters: InboxFilters) =>
  infiniteQueryOptions({
    queryKey: [...inboxKeys.pages(ws), archivedInboxQuery(filters)],
    queryFn: ({ pageParam, signal }) => api.listArchivedInboxPage(filters, { cursor: pageParam, signal }),
    initialPageParam: null as string | null,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    select: withoutRestored,
    enabled: ws !== '',
    retry: false,
    placeholderData: heldIn(ws),
  })

/** The page of the archive that contains an opened row. */
export const archivedInboxLookupOptions = (ws: string, groupId: string, filters = EMPTY_INBOX_FILTERS) =>
  queryOptions({
    queryKey: [...inboxKeys.lookup(ws), groupId, archivedInboxQuery(filters)],
    queryFn: ({ signal }) => api.listArchivedInboxPage(filters, { groupId, signal }),
    select: withoutRestored,
    enabled: ws !== '' && groupId !== '',
    retry: false,
    placeholderData: heldIn(ws, groupId),
  })

/** The number of archived rows for each filter value. */
export const archivedInboxFacetsOptions = (ws: string, filters: InboxFilters) =>
  queryOptions({
    queryKey: [...inboxKeys.facets(ws), archivedInboxQuery(filters)],
    queryFn: ({ signal }) => api.getArchivedInboxFacets(filters, signal),
    enabled: ws !== '',
    retry: false,
    placeholderData: heldIn(ws),
  })
