import type { QueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../api/client.ts'
import { useIssueStatuses } from '../issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { InboxItem } from '../types/inbox.ts'
import { refreshInboxAfterWrite } from './cache/appliers.ts'
import { inboxRowKey } from './filters/inbox-rows.ts'
import { inboxKeys } from './keys.ts'
import { useInboxWrite } from './use-inbox-write.ts'

interface InboxBatch {
  /** Whether the request for the whole inbox, `all`, would also change this notification. */
  takes: (item: InboxItem) => boolean
  fields: Partial<InboxItem>
  /** Changes the whole inbox in one request. */
  all: () => Promise<{ count: number } | void>
  /** Changes one row, by the id of its notification. */
  one: (id: string) => Promise<unknown>
}

/**
 * Returns a function that changes the given rows, or the whole inbox if none are given. It resolves to the number of
 * changed rows, if the server tells it.
 */
function useInboxBatch({ takes, fields, all, one }: InboxBatch) {
  const ws = useWorkspaceId()
  return useInboxWrite<readonly InboxItem[] | void, { count: number }>({
    async mutationFn(rows) {
      if (!rows) return (await all()) ?? { count: 0 }
      await Promise.all(rows.map(({ id }) => one(id)))
      return { count: rows.length }
    },
    families: () => [inboxKeys.list(ws)],
    change(change, rows) {
      const isMeant = rows ? isInRows(rows) : takes
      change.items([inboxKeys.list(ws)], (item) => !item.archived && isMeant(item), fields)
    },
  }).mutateAsync
}

/** Returns a function that tells whether a notification belongs to one of the rows. */
export function isInRows(rows: readonly InboxItem[]): (item: InboxItem) => boolean {
  const keys = new Set(rows.map(inboxRowKey))
  return (item) => keys.has(inboxRowKey(item))
}

const useArchiveBatch = (all: InboxBatch['all'], takes: InboxBatch['takes']) =>
  useInboxBatch({ takes, fields: { archived: true }, all, one: (id) => api.archiveInbox(id) })

export const useMarkAllInboxRead = () =>
  useInboxBatch({
    takes: isUnread,
    fields: { read: true },
    all: () => api.markAllInboxRead(),
    one: (id) => api.markInboxRead(id),
  })
export const useArchiveAllInbox = () => useArchiveBatch(() => api.archiveAllInbox(), isAny)
export const useArchiveAllReadInbox = () => useArchiveBatch(() => api.archiveAllReadInbox(), isRead)
export const useArchiveCompletedInbox = () =>
  useArchiveBatch(() => api.archiveCompletedInbox(), useIsInboxItemCompleted(useWorkspaceId()))

export const isAny = (): boolean => true
export const isRead = ({ read }: InboxItem): boolean => read
export const isUnread = ({ read }: InboxItem): boolean => !read

/** Returns a function that tells whether a notification's issue is done or closed. */
export function useIsInboxItemCompleted(ws: string): (item: InboxItem) => boolean {
  const { categoryOf } = useIssueStatuses(ws)
  return useCallback(
    ({ issue_status: status }) => Boolean(status) && ['done', 'closed'].includes(categoryOf(status ?? '')),
    [categoryOf],
  )
}

/** Restores the notifications that a batch archive removed. */
export async function undoArchiveInboxBatch(cache: QueryClient, ws: string, ids: readonly string[]): Promise<void> {
  try {
    await api.unarchiveInboxBatch(ids)
  } finally {
    refreshInboxAfterWrite(cache, ws)
  }
}
