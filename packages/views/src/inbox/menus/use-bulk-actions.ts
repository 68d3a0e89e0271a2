import {
  isAny,
  isRead,
  useArchiveAllInbox,
  useArchiveAllReadInbox,
  useArchiveCompletedInbox,
  useIsInboxItemCompleted,
} from '@quorvel/core/inbox/archive-batches.ts'
import { useMarkAllInboxRead } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useMemo } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import type { InboxActions } from '../actions/use-inbox-actions.ts'

/** Returns the actions that apply to all notifications in the inbox. */
export function useInboxBulkActions({ archiveBatch }: Pick<InboxActions, 'archiveBatch'>) {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
  const isCompleted = useIsInboxItemCompleted(useWorkspaceId())
  const { mutateAsync: markAll } = useMarkAllInboxRead()
  const { mutateAsync: archiveAll } = useArchiveAllInbox()
  const { mutateAsync: archiveRead } = useArchiveAllReadInbox()
  const { mutateAsync: archiveCompleted } = useArchiveCompletedInbox()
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
          archive: () => archiveAll(),
          archives: isAny,
          failed: t(($) => $.errors.archive_all_failed),
        }),
      archiveAllRead: () =>
        archiveBatch({
          archive: () => archiveRead(),
          archives: isRead,
          failed: t(($) => $.errors.archive_all_read_failed),
        }),
      archiveCompleted: () =>
        archiveBatch({
          archive: () => archiveCompleted(),
          archives: isCompleted,
          failed: t(($) => $.errors.archive_completed_failed),
        }),
    }),
    [t, showFailure, isCompleted, markAll, archiveAll, archiveRead, archiveCompleted, archiveBatch],
  )
}
