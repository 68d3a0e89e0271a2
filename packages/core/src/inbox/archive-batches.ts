import type { QueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../api/client.ts'
import { useIssueStatuses } from '../issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { InboxItem } from '../types/inbox.ts'
import { refreshInboxAfterWrite } from './cache/appliers.ts'
import { inboxKeys } from './keys.ts'
import { useInboxWrite } from './use-inbox-write.ts'

/** Archives a part of the live inbox in one request. Resolves to the number of archived notifications. */
const useArchiveBatch = (mutationFn: () => Promise<{ count: number }>, takes: (item: InboxItem) => boolean) =>
  useInboxWrite<void, { count: number }>({
    mutationFn,
    families: (ws) => [inboxKeys.list(ws)],
    change: (change) =>
      change.items([inboxKeys.list(change.ws)], (item) => !item.archived && takes(item), { archived: true }),
  })

export const useArchiveAllInbox = () => useArchiveBatch(() => api.archiveAllInbox(), isAny)
export const useArchiveAllReadInbox = () => useArchiveBatch(() => api.archiveAllReadInbox(), isRead)
export const useArchiveCompletedInbox = () =>
  useArchiveBatch(() => api.archiveCompletedInbox(), useIsInboxItemCompleted(useWorkspaceId()))

export const isAny = (): boolean => true
export const isRead = ({ read }: InboxItem): boolean => read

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
