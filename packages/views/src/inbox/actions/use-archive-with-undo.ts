import { undoArchiveInboxBatch } from '@quorvel/core/inbox/archive-batches.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useArchiveInbox, useUnarchiveInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { collectBatchArchiveIds } from '@quorvel/core/inbox/open-row.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { runInboxStep } from './running-steps.ts'
import { toastInboxUndo } from './undo-toast.ts'
import { useReturnInboxRow } from './use-leave-inbox-row.ts'
import { useToastFailure } from './use-toast-failure.ts'

// Confirmations hang on the request itself. Archiving opens the next notification at once, and callbacks of `mutate` are dropped when
// their screen has gone.

/** Resolves to whether the notification is back. A failure has been reported by then. */
export function useRestoreInbox() {
  const { t } = useT('inbox')
  const toastFailure = useToastFailure()
  const { mutateAsync: restore } = useUnarchiveInbox()
  return useCallback(
    async (id: string, { quiet = false } = {}): Promise<boolean> => {
      try {
        await restore(id)
        if (!quiet) toast.success(t(($) => $.toasts.unarchived))
        return true
      } catch (error) {
        toastFailure(
          error,
          t(($) => $.errors.unarchive_failed),
        )
        return false
      }
    },
    [restore, t, toastFailure],
  )
}

/** `key` names the row, which an undo or a failure returns. */
export function useArchiveInboxWithUndo() {
  const { t } = useT('inbox')
  const toastFailure = useToastFailure()
  const returnRow = useReturnInboxRow()
  const restore = useRestoreInbox()
  const { mutateAsync: archive } = useArchiveInbox()
  return useCallback(
    async (id: string, key: string): Promise<void> => {
      const undo = () => {
        returnRow(key)
        void restore(id, { quiet: true })
      }
      try {
        const answer = await runInboxStep(
          key,
          archive(id).then(() => true),
          undo,
        )
        if (answer)
          toastInboxUndo(
            t(($) => $.toasts.archived),
            { label: t(($) => $.toasts.undo), step: key, undo },
          )
      } catch (error) {
        returnRow(key)
        toastFailure(
          error,
          t(($) => $.errors.archive_failed),
        )
      }
    },
    [archive, restore, returnRow, t, toastFailure],
  )
}

export interface BatchArchive {
  /** Starts the request. */
  archive: () => Promise<{ count: number }>
  /** The notifications that it takes. */
  archives: (item: InboxItem) => boolean
  /** What to say of a failure without a message. */
  failed: string
}

/** `openKey` is the open row, if the batch takes it. */
export function useArchiveInboxBatchWithUndo() {
  const { t } = useT('inbox')
  const toastFailure = useToastFailure()
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const returnRow = useReturnInboxRow()
  return useCallback(
    async ({ archive, archives, failed }: BatchArchive, openKey: string | null): Promise<void> => {
      const ids = collectBatchArchiveIds(cache, ws, archives)
      const takeBack = () => {
        if (openKey) returnRow(openKey)
        const selection = useInboxSelectionStore.getState()
        if (selection.lastClearedByWorkspace[ws]?.kind === 'batch_archived') selection.clearLastCleared(ws)
      }
      const undo = () => {
        takeBack()
        undoArchiveInboxBatch(cache, ws, ids).catch((error: unknown) =>
          toastFailure(
            error,
            t(($) => $.errors.unarchive_failed),
          ),
        )
      }
      try {
        const { count } = (await runInboxStep(openKey, archive(), undo)) ?? { count: 0 }
        if (count > 0)
          toastInboxUndo(
            t(($) => $.toasts.archived_many, { count }),
            { label: t(($) => $.toasts.undo), step: openKey, undo },
          )
      } catch (error) {
        takeBack()
        toastFailure(error, failed)
      }
    },
    [cache, ws, returnRow, t, toastFailure],
  )
}
