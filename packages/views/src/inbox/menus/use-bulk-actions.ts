import {
  isAny,
  isRead,
  useArchiveAllInbox,
  useArchiveAllReadInbox,
  useArchiveCompletedInbox,
  useIsInboxItemCompleted,
  useMarkAllInboxRead,
  useTakenByBatch,
} from '@quorvel/core/inbox/archive-batches.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useMemo } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import type { InboxActions } from '../actions/use-inbox-actions.ts'

/** Returns the actions that apply to all notifications that the inbox lists. */
export function useInboxBulkActions({ archiveBatch }: Pick<InboxActions, 'archiveBatch'>) {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
  const takenByBatch = useTakenByBatch()
  const isCompleted = useIsInboxItemCompleted(useWorkspaceId())
  const markAll = useMarkAllInboxRead()
  const archiveAll = useArchiveAllInbox()
  const archiveRead = useArchiveAllReadInbox()
  const archiveCompleted = useArchiveCompletedInbox()
  return useMemo(
    () => ({
      markAllRead: () => {
        markAll().catch((error: unknown) =>
          showFailure(
            error,
            t(($) => $.errors.mark_all_read_failed),
          ),
        )
      },
      archiveAll: () =>
        archiveBatch({
          archive: archiveAll,
          archives: takenByBatch(isAny),
          failed: t(($) => $.errors.archive_all_failed),
        }),
      archiveAllRead: () =>
        archiveBatch({
          archive: archiveRead,
          archives: takenByBatch(isRead),
          failed: t(($) => $.errors.archive_all_read_failed),
        }),
      archiveCompleted: () =>
        archiveBatch({
          archive: archiveCompleted,
          archives: takenByBatch(isCompleted),
          failed: t(($) => $.errors.archive_completed_failed),
        }),
    }),
    [t, showFailure, takenByBatch, isCompleted, markAll, archiveAll, archiveRead, archiveCompleted, archiveBatch],
  )
}
