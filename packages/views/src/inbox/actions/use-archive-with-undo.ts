import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useArchiveInbox, useUnarchiveInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { collectBatchArchiveIds } from '@quorvel/core/inbox/open-row.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { runInboxStep } from './running-steps.ts'
import { toastInboxUndo } from './undo-toast.ts'
import { useInboxReversals } from './use-inbox-reversals.ts'
import { useReturnInboxRow } from './use-leave-inbox-row.ts'

// Toasts are shown after awaiting `mutateAsync` and not in callbacks of `mutate`. Archiving opens the next notification at once, which
// unmounts the component, and React Query then drops these callbacks.

/** Returns a function that restores an archived notification. It shows errors itself, and resolves to whether it has succeeded. */
export function useRestoreInbox() {
  const { t } = useT('inbox')
  const report = useReportedChange()
  const { mutateAsync: restore } = useUnarchiveInbox()
  return useCallback(
    async (id: string, { quiet = false } = {}): Promise<boolean> => {
      const isDone = await report(
        () => restore(id),
        t(($) => $.errors.unarchive_failed),
      )
      if (isDone && !quiet) toast.success(t(($) => $.toasts.unarchived))
      return isDone
    },
    [restore, t, report],
  )
}

/**
 * Returns a function that archives a notification and offers to undo it. `key` is the key of its row, which is shown again after an undo or
 * an error.
 */
export function useArchiveInboxWithUndo() {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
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
        showFailure(
          error,
          t(($) => $.errors.archive_failed),
        )
      }
    },
    [archive, restore, returnRow, t, showFailure],
  )
}

export interface BatchArchive {
  /** Sends the request. */
  archive: () => Promise<{ count: number }>
  /** Whether the batch includes this notification. */
  archives: (item: InboxItem) => boolean
  /** The message for an error that has no text of its own. */
  failed: string
}

/**
 * Returns a function that archives several notifications and offers to undo it. Pass the key of the open row as `openKey` if the batch
 * includes it.
 */
export function useArchiveInboxBatchWithUndo() {
  const { t } = useT('inbox')
  const showFailure = useFailureToast()
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const returnRow = useReturnInboxRow()
  const { restoreBatch } = useInboxReversals()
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
        void restoreBatch(ids)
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
        showFailure(error, failed)
      }
    },
    [cache, ws, returnRow, restoreBatch, t, showFailure],
  )
}
