import { type InboxClearedEntry, useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxRowHref } from '@quorvel/core/inbox/open-row.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useCallback } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/**
 * Returns a function that opens the next row, or the empty inbox if there is none. The empty inbox offers to undo the action that `cleared`
 * describes. The row that was left is removed from the list at once.
 */
export function useLeaveInboxRow() {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  return useCallback(
    (key: string, next: InboxItem | null, cleared?: InboxClearedEntry) => {
      const selection = useInboxSelectionStore.getState()
      selection.leaveRow(ws, key)
      selection.recordTransition(ws, next ? inboxRowKey(next) : '', 'next')
      if (!next && cleared) selection.recordLastCleared(ws, cleared)
      push(next ? inboxRowHref(paths, next) : paths.inbox())
    },
    [ws, paths, push],
  )
}

/**
 * Returns a function to call after an undo or a failed request. The list can then show the row again, and the empty inbox no longer offers
 * to undo the action.
 */
export function useReturnInboxRow() {
  const ws = useWorkspaceId()
  return useCallback(
    (key: string) => {
      const selection = useInboxSelectionStore.getState()
      selection.returnRow(ws, key)
      selection.clearLastCleared(ws, key)
    },
    [ws],
  )
}
