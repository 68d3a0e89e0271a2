import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { readEntry, refresh } from '../cache/entries.ts'
import { issueKeys } from '../issues/keys.ts'
import { refreshSubscribedIssues } from '../issues/mutations/subscribers.ts'
import type { InboxItem, SnoozedInboxEntry } from '../types/inbox.ts'
import { refreshInboxAfterWrite } from './cache/appliers.ts'
import { cachedArchivedItem, cachedInboxIssueId, snoozedIssueId } from './cached-inbox-items.ts'
import { inboxKeys } from './keys.ts'
import { type InboxWrite, useInboxWrite } from './use-inbox-write.ts'

const everywhere = (ws: string): QueryKey[] => [inboxKeys.all(ws)]
const live = (ws: string) => [inboxKeys.list(ws)]
const archive = (ws: string) => [inboxKeys.archived(ws)]
const liveAndArchive = (ws: string) => [...live(ws), ...archive(ws)]

/**
 * Tests whether notifications are in the same row, because actions on a notification apply to all notifications of its
 * issue.
 */
const isInRow =
  (id: string, issueId: string | null | undefined) =>
  (item: InboxItem): boolean =>
    item.id === id || (Boolean(issueId) && item.issue_id === issueId)

/** The server also marks the issue's other live notifications as read. */
export const useMarkInboxRead = () =>
  useInboxWrite<string>({
    mutationFn: (id) => api.markInboxRead(id),
    families: everywhere,
    change(change, id) {
      const isMeant = isInRow(id, cachedInboxIssueId(change.cache, change.ws, id))
      change.items(
        liveAndArchive(change.ws),
        (item) => !item.read && isMeant(item) && (item.id === id || !item.archived),
        { read: true },
      )
    },
  })

export const useMarkInboxUnread = () =>
  useInboxWrite<string>({
    mutationFn: (id) => api.markInboxUnread(id),
    families: everywhere,
    change: (change, id) => change.items(liveAndArchive(change.ws), (item) => item.id === id, { read: false }),
  })

export const useArchiveInbox = () =>
  useInboxWrite<string>({
    mutationFn: (id) => api.archiveInbox(id),
    families: live,
    change(change, id) {
      const items = readEntry(change.cache, inboxKeys.list(change.ws)) as InboxItem[] | undefined
      const issueId = items?.find((item) => item.id === id)?.issue_id
      change.items(live(change.ws), isInRow(id, issueId), { archived: true })
    },
  })

/**
 * Restores archived notifications. The live list is only updated after the response, because only the server knows
 * which notifications return to it.
 */
export const useUnarchiveInbox = () =>
  useInboxWrite<string>({
    mutationFn: (id) => api.unarchiveInbox(id),
    families: archive,
    change(change, id) {
      const issueId = cachedArchivedItem(change.cache, change.ws, id)?.issue_id
      change.items(archive(change.ws), isInRow(id, issueId), { archived: false })
    },
  })

/** Permanently deletes a notification. */
export const useDeleteInbox = () =>
  useInboxWrite<string>({ mutationFn: (id) => api.deleteInbox(id), families: everywhere, change: () => {} })

/** Subscribes the viewer to the issue again and restores its notification. */
export async function undoUnsubscribeArchiveInbox(
  cache: QueryClient,
  ws: string,
  { id, issueId }: Pick<UnsubscribeArchive, 'id' | 'issueId'>,
): Promise<void> {
  try {
    await api.subscribeToIssue(issueId)
    await api.unarchiveInbox(id)
  } finally {
    refreshInboxAfterWrite(cache, ws)
    refresh(cache, issueKeys.subscribersAll())
    refreshSubscribedIssues(cache, ws)
  }
}

export interface UnsubscribeArchive {
  id: string
  issueId: string
  /** "subtree" also unsubscribes from all issues below it. */
  scope?: 'issue' | 'subtree'
}

/**
 * The callbacks are passed to the hook, not to `mutate`, so that they also run after the component has moved on to the
 * next notification.
 */
export const useUnsubscribeArchiveInbox = (
  callbacks: Pick<InboxWrite<UnsubscribeArchive>, 'onSuccess' | 'onError'> = {},
) =>
  useInboxWrite<UnsubscribeArchive>({
    async mutationFn({ id, issueId, scope }) {
      await (scope === 'subtree' ? api.unsubscribeFromIssueSubtree(issueId) : api.unsubscribeFromIssue(issueId))
      await api.archiveInbox(id)
    },
    families: live,
    change: (change, { issueId }) =>
      change.items(live(change.ws), (item) => item.issue_id === issueId, { archived: true }),
    refreshMore(cache, ws) {
      refresh(cache, issueKeys.subscribersAll())
      refreshSubscribedIssues(cache, ws)
    },
    ...callbacks,
  })

const soonestFirst = (one: SnoozedInboxEntry, other: SnoozedInboxEntry) =>
  Date.parse(one.snoozed_until) - Date.parse(other.snoozed_until)

export const useSnoozeInbox = () =>
  useInboxWrite<{ id: string; until: Date }>({
    mutationFn: ({ id, until }) => api.snoozeInbox(id, until.toISOString()),
    families: everywhere,
    change(change, { id, until }) {
      const { cache, ws } = change
      const issueId = cachedInboxIssueId(cache, ws, id) ?? snoozedIssueId(cache, ws, id)
      if (!issueId) return
      const snoozed_until = until.toISOString()
      change.items(live(ws), (item) => item.issue_id === issueId && !item.archived, { snoozed_until })
      change.snoozed((entries) => {
        const held = entries.find(({ issue_id }) => issue_id === issueId)
        const added = { issue_id: issueId, item_id: id, snoozed_at: new Date().toISOString(), updates: 0 }
        const others = entries.filter((entry) => entry !== held)
        return [...others, { ...(held ?? added), snoozed_until }].toSorted(soonestFirst)
      })
    },
  })

/** Ends a snooze. `read` restores the issue's read state when the snooze is undone. */
export const useUnsnoozeInbox = () =>
  useInboxWrite<{ id: string; read?: boolean }>({
    mutationFn: ({ id, read }) => api.unsnoozeInbox(id, { read }),
    families: everywhere,
    change(change, { id, read }) {
      const { cache, ws } = change
      const issueId = snoozedIssueId(cache, ws, id) ?? cachedInboxIssueId(cache, ws, id)
      if (!issueId) return
      change.snoozed((entries) => entries.filter(({ issue_id }) => issue_id !== issueId))
      change.items(live(ws), (item) => item.issue_id === issueId && !item.archived, {
        snoozed_until: null,
        ...(read !== undefined && { read }),
      })
    },
  })
