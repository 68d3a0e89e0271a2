import { type InboxClearedEntry, useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxRowHref } from '@quorvel/core/inbox/open-row.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useCallback } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/**
 * Moves from the open row to the next one, or to the empty inbox, which then offers to undo what `cleared` tells. The row isn't kept in
 * its place.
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

/** After an undo or a failure: the row can be kept in place again, and the empty inbox no longer offers to bring it back. */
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
