/*
 * Turns each action on an inbox row into a request that runs in the background and, if that row is
 * the open one, an immediate move to another row. The requests are started without being awaited,
 * so navigation doesn't wait for the server. `leaveIfOpen` makes the move for single rows, and
 * `archiveBatch` does its own check because it has to look past a whole group. Both read the list
 * and the open key from `shown` at the moment of the call. Read and unread changes don't navigate,
 * but keep the manual-unread mark in the selection store in step with the request.
 */
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useMarkInboxRead, useMarkInboxUnread } from '@quorvel/core/inbox/inbox-mutations.ts'
import { type InboxClearedEntry, useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import type { KeptInboxRow } from '@quorvel/core/inbox/kept/keep-open-row.ts'
import {
  clearedLabelForItem,
  collectBatchArchiveIds,
  inboxRowHref,
  nextInboxRow,
} from '@quorvel/core/inbox/open-row.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { type BatchArchive, useArchiveInboxBatchWithUndo, useArchiveInboxWithUndo } from './use-archive-with-undo.ts'
import { useInboxSnooze } from './use-inbox-snooze.ts'
import { useLeaveInboxRow } from './use-leave-inbox-row.ts'
import { type UnsubscribeScope, useUnsubscribeArchive } from './use-unsubscribe-archive.ts'

export interface InboxActions {
  archive: (item: InboxItem) => void
  /** Does nothing for a notification without an issue. */
  unsubscribe: (item: InboxItem, scope?: UnsubscribeScope) => void
  snooze: (item: InboxItem, until: Date) => void
  markRead: (item: InboxItem) => void
  markUnread: (item: InboxItem) => void
  toggleRead: (item: InboxItem) => void
  archiveBatch: (batch: BatchArchive) => void
  /**
   * Opens the next row after this one has left the inbox. `settledAs` tells why it has left. If it is omitted, the notification was
   * deleted, so there is nothing to undo.
   */
  leave: (item: InboxItem, settledAs?: KeptInboxRow['reason']) => void
}

/**
 * Returns the actions for rows of the inbox. If an action removes the open row, the next one opens at once. Actions on other rows don't
 * change the page. The returned object is stable, so that the rows don't re-render.
 */
export function useInboxActions(rows: readonly InboxItem[], openKey: string | null): InboxActions {
  const { t } = useT('inbox')
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const report = useReportedChange()
  const showFailure = useFailureToast()
  const leaveRow = useLeaveInboxRow()
  const archiveWithUndo = useArchiveInboxWithUndo()
  const archiveBatchWithUndo = useArchiveInboxBatchWithUndo()
  const unsubscribeArchive = useUnsubscribeArchive()
  const { snooze } = useInboxSnooze()
  const { mutateAsync: requestRead } = useMarkInboxRead()
  const { mutateAsync: requestUnread } = useMarkInboxUnread()
  // Keeps the list and the open key out of the dependencies of `useMemo`. If they were listed
  // there, each navigation or list update would create new actions.
  const shown = useLatest({ rows, openKey })

  return useMemo(() => {
    // `cleared` is a function, so that the entry and its timestamp are built only when the row
    // really is the open one. Without it, `leaveRow` gets no entry, and the empty inbox has
    // nothing to undo.
    const leaveIfOpen = (item: InboxItem, cleared?: (row: ReturnType<typeof clearedRow>) => InboxClearedEntry) => {
      const key = inboxRowKey(item)
      if (key === shown.current.openKey)
        leaveRow(key, nextInboxRow(shown.current.rows, key), cleared?.(clearedRow(item)))
    }
    // The fields that the entries for a single row have in common. Callers add `kind` and whatever
    // that kind needs for its undo.
    const clearedRow = (item: InboxItem) => ({
      itemId: item.id,
      key: inboxRowKey(item),
      label: clearedLabelForItem(item),
      href: inboxRowHref(paths, item),
      clearedAt: Date.now(),
    })
    // Drops the manual mark before the request, so that it doesn't outlast the user's decision to
    // read the item. A failed request doesn't bring the mark back.
    const markRead = async ({ id }: InboxItem) => {
      useInboxSelectionStore.getState().clearManualUnread(ws, id)
      await report(
        () => requestRead(id),
        t(($) => $.errors.mark_read_failed),
      )
    }
    const markUnread = async (item: InboxItem) => {
      // Otherwise the page would mark the open notification as read again.
      if (inboxRowKey(item) === shown.current.openKey) useInboxSelectionStore.getState().markManualUnread(ws, item.id)
      try {
        await requestUnread(item.id)
      } catch (error) {
        // The request failed, so the mark set above must not stay. This also runs for a row that
        // wasn't open, for which no mark was set here.
        useInboxSelectionStore.getState().clearManualUnread(ws, item.id)
        showFailure(
          error,
          t(($) => $.errors.mark_unread_failed),
        )
      }
    }
    return {
      archive: (item) => {
        void archiveWithUndo(item.id, inboxRowKey(item))
        leaveIfOpen(item, (row) => ({ kind: 'archived', ...row }))
      },
      unsubscribe: (item, scope = 'issue') => {
        const { id, issue_id: issueId } = item
        // Leaves before both steps, so a row without an issue neither sends a request nor changes
        // the page.
        if (!issueId) return
        void unsubscribeArchive({ id, issueId }, scope)
        // Only the scope "issue" can be taken back: "subtree" gives `undoable: false`.
        leaveIfOpen(item, (row) => ({ kind: 'unsubscribed', issueId, undoable: scope === 'issue', ...row }))
      },
      snooze: (item, until) => {
        void snooze(item, until)
        leaveIfOpen(item, (row) => ({ kind: 'snoozed', until: until.toISOString(), wasRead: item.read, ...row }))
      },
      markRead: (item) => void markRead(item),
      markUnread: (item) => void markUnread(item),
      toggleRead: (item) => void (item.read ? markUnread(item) : markRead(item)),
      // Sends no request, as the row has already left. A row with the reason "snoozed" but no end
      // time gets an archived entry, like the other reasons.
      leave: (item, settledAs) => {
        const { snoozed_until: until, read: wasRead } = item
        if (!settledAs) leaveIfOpen(item)
        else if (settledAs === 'snoozed' && until)
          leaveIfOpen(item, (row) => ({ kind: 'snoozed', until, wasRead, ...row }))
        else leaveIfOpen(item, (row) => ({ kind: 'archived', ...row }))
      },
      archiveBatch: (batch) => {
        // One snapshot serves the whole action, so the open row and the next row are looked up in
        // the same list.
        const { rows: listed, openKey: key } = shown.current
        const open = listed.find((row) => inboxRowKey(row) === key)
        // The page stays where it is if no row is open, the open row isn't in the list, or the
        // batch doesn't include it. The batch then gets null instead of a row key.
        if (!key || !open || !batch.archives(open)) {
          void archiveBatchWithUndo(batch, null)
          return
        }
        // Collect the ids before the batch starts, because archiving may change the cache that
        // they are read from.
        const itemIds = collectBatchArchiveIds(cache, ws, batch.archives)
        void archiveBatchWithUndo(batch, key)
        const cleared = { kind: 'batch_archived' as const, key, itemIds, count: itemIds.length, clearedAt: Date.now() }
        // The predicate is passed on so that the next row can be one that stays. With rows A, B
        // and C, A open and a batch of A and B, opening B would show a row that is leaving too.
        // Without ids there is nothing to restore, so no entry is recorded.
        leaveRow(key, nextInboxRow(listed, key, batch.archives), itemIds.length > 0 ? cleared : undefined)
      },
    }
  }, [
    shown,
    cache,
    ws,
    paths,
    t,
    showFailure,
    leaveRow,
    archiveWithUndo,
    archiveBatchWithUndo,
    unsubscribeArchive,
    snooze,
    requestRead,
    requestUnread,
    report,
  ])
}
