/*
 * Moves the page off an archived row before that row goes away, and restores the row on request.
 * Both returned actions share `leaveIfOpen`, which updates the selection store and then replaces
 * the URL.
 */
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxTabHref, nextInboxRow } from '@quorvel/core/inbox/open-row.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMemo } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useRestoreInbox } from './use-archive-with-undo.ts'

/** Returns the actions for rows of the Archived tab. If an action removes the open row, the next one opens. */
export function useArchiveTabActions(items: readonly InboxItem[], openKey: string | null) {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { replace } = useNavigationActions()
  const restoreItem = useRestoreInbox()
  // Read through a ref, so the returned actions see the latest list and open row without being
  // recreated when these change.
  const shown = useLatest({ items, openKey })
  return useMemo(() => {
    const leaveIfOpen = (item: InboxItem) => {
      const key = inboxRowKey(item)
      // Acting on a row that isn't open leaves the page where it is.
      if (key !== shown.current.openKey) return
      const next = nextInboxRow(shown.current.items, key)
      // Without a next row the key is empty, and the URL is built with no row to open.
      const nextKey = next ? inboxRowKey(next) : ''
      const selection = useInboxSelectionStore.getState()
      selection.leaveRow(ws, key)
      selection.recordTransition(ws, nextKey, 'next')
      replace(inboxTabHref(paths, 'archived', nextKey))
    }
    return {
      leave: leaveIfOpen,
      restoreArchivedItem: (item: InboxItem) => {
        // Leaves first, while the list still contains the item from which the next row is found.
        leaveIfOpen(item)
        void restoreItem(item.id)
      },
    }
  }, [shown, ws, paths, replace, restoreItem])
}
