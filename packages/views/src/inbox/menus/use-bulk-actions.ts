/*
 * Builds the four bulk handlers for a list's menu. Each decides at the time of the click whether
 * to send an explicit set of rows or, without a filter, none. Marking as read calls its mutation
 * directly and reports a failure itself, while the three archive actions hand their request, a
 * test for the affected rows and a failure text to `archiveBatch`.
 */
import {
  isAny,
  isInRows,
  isRead,
  isUnread,
  useArchiveAllInbox,
  useArchiveAllReadInbox,
  useArchiveCompletedInbox,
  useIsInboxItemCompleted,
  useMarkAllInboxRead,
} from '@quorvel/core/inbox/archive-batches.ts'
import type { FilteredInboxRows } from '@quorvel/core/inbox/use-filtered-inbox-rows.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMemo } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import type { InboxActions } from '../actions/use-inbox-actions.ts'

/** Returns the actions that apply to all notifications in the list. Those that its filters hide stay as they are. */
export function useInboxBulkActions(
  { archiveBatch }: Pick<InboxActions, 'archiveBatch'>,
  list: Pick<FilteredInboxRows, 'rows' | 'filtered'>,
) {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
  // Read through `.current` at the time of a click, so that new rows don't have to rebuild the
  // handlers.
  const shown = useLatest(list)
  const isCompleted = useIsInboxItemCompleted(useWorkspaceId())
  const markAll = useMarkAllInboxRead()
  const archiveAll = useArchiveAllInbox()
  const archiveRead = useArchiveAllReadInbox()
  const archiveCompleted = useArchiveCompletedInbox()
  return useMemo(() => {
    /** Returns the rows to change. Undefined if the list has no filter: one request then changes the whole inbox. */
    const listed = (takes: (item: InboxItem) => boolean) =>
      shown.current.filtered ? shown.current.rows.filter(takes) : undefined
    // The rows are computed once, so the request and the `archives` test start from the same set.
    // If a filtered list holds 5 rows of which 3 are read, `archiveAllRead` sends those 3. If none
    // is read it sends an empty array, which is distinct from the undefined of an unfiltered list.
    const archive = (send: typeof archiveAll, takes: (item: InboxItem) => boolean, failed: string) => {
      const rows = listed(takes)
      archiveBatch({ archive: () => send(rows), archives: rows ? isInRows(rows) : takes, failed })
    }
    return {
      markAllRead: () => {
        markAll(listed(isUnread)).catch((error: unknown) =>
          showFailure(
            error,
            t(($) => $.errors.mark_all_read_failed),
          ),
        )
      },
      archiveAll: () =>
        archive(
          archiveAll,
          isAny,
          t(($) => $.errors.archive_all_failed),
        ),
      archiveAllRead: () =>
        archive(
          archiveRead,
          isRead,
          t(($) => $.errors.archive_all_read_failed),
        ),
      archiveCompleted: () =>
        archive(
          archiveCompleted,
          isCompleted,
          t(($) => $.errors.archive_completed_failed),
        ),
    }
  }, [t, showFailure, shown, isCompleted, markAll, archiveAll, archiveRead, archiveCompleted, archiveBatch])
}
