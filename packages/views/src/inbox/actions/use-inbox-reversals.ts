import { undoArchiveInboxBatch } from '@quorvel/core/inbox/archive-batches.ts'
import { undoUnsubscribeArchiveInbox, useUnsnoozeInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useReportedChange } from '../../platform/use-reported-change.ts'

/**
 * Returns functions that bring back notifications that were archived, unsubscribed from or snoozed. They show errors
 * themselves, and resolve to whether they succeeded.
 * `useRestoreInbox` does the same for a single archived notification.
 */
export function useInboxReversals() {
  const { t } = useT('inbox')
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const report = useReportedChange()
  const { mutateAsync: unsnooze } = useUnsnoozeInbox()
  return useMemo(
    () => ({
      restoreBatch: (ids: readonly string[]) =>
        report(
          () => undoArchiveInboxBatch(cache, ws, ids),
          t(($) => $.errors.unarchive_failed),
        ),
      restoreUnsubscribed: (target: { id: string; issueId: string }) =>
        report(
          () => undoUnsubscribeArchiveInbox(cache, ws, target),
          t(($) => $.errors.undo_unsubscribe_failed),
        ),
      /** `read` restores the issue's read state. */
      endSnooze: (id: string, read?: boolean) =>
        report(
          () => unsnooze({ id, ...(read !== undefined && { read }) }),
          t(($) => $.snooze.unsnooze_failed),
        ),
    }),
    [cache, ws, report, unsnooze, t],
  )
}
