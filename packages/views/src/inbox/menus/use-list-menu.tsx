/*
 * Connects a list's row menu to the inbox actions. The handlers get an id, look up its row and
 * pass the whole item on. Deleting only stores the item in state, which makes the hook return a
 * dialog, and once that reports success the item is left through the actions of the view it was
 * opened in.
 */
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMemo, useState } from 'react'
import { toast } from 'sonner'
import type { InboxActions } from '../actions/use-inbox-actions.ts'
import type { useArchiveTabActions } from '../actions/use-archive-tab-actions.ts'
import { InboxDeleteDialog } from './inbox-dialogs.tsx'
import type { InboxItemActionHandlers, InboxMenuView } from './use-inbox-item-actions.ts'

interface ListMenuOptions {
  view: InboxMenuView
  /** The rows for which the menu can open. */
  items: readonly InboxItem[]
  actions: InboxActions
  archive: ReturnType<typeof useArchiveTabActions>
  canUnsubscribe: (item: InboxItem) => boolean
}

/** Returns the handlers for a list's context menu, and the dialog that confirms deleting. The caller must render the dialog. */
export function useInboxListMenu({ view, items, actions, archive, canUnsubscribe }: ListMenuOptions) {
  const { t } = useT('inbox')
  // Null without a dialog. The view is stored at opening, so that a later switch of tabs changes
  // neither the dialog's text nor which `leave` runs.
  const [deleting, setDeleting] = useState<{ item: InboxItem; view: InboxMenuView; isOpen: boolean } | null>(null)
  const latest = useLatest({ view, items, canUnsubscribe })

  // Values that change often are read from `latest`, because a new handler object would re-render
  // all rows.
  const menuActions = useMemo((): InboxItemActionHandlers => {
    const withItem = (run: (item: InboxItem) => void) => (id: string) => {
      // If the row has left the list since the menu opened, the action does nothing.
      const item = latest.current.items.find((row) => row.id === id)
      if (item) run(item)
    }
    return {
      onMarkRead: withItem(actions.markRead),
      onMarkUnread: withItem(actions.markUnread),
      onAction: withItem((item) =>
        latest.current.view === 'archived' ? archive.restoreArchivedItem(item) : actions.archive(item),
      ),
      onDelete: withItem((item) => setDeleting({ item, view: latest.current.view, isOpen: true })),
      onUnsubscribeArchive: withItem((item) => actions.unsubscribe(item)),
      canUnsubscribe: (item) => latest.current.canUnsubscribe(item),
    }
  }, [actions, archive, latest])

  // The key gives each item its own dialog state, so one item's error doesn't show for the next.
  const dialog = deleting && (
    <InboxDeleteDialog
      key={deleting.item.id}
      open={deleting.isOpen}
      item={deleting.item}
      view={deleting.view}
      onClose={() => setDeleting((held) => held && { ...held, isOpen: false })}
      onDeleted={() => {
        if (deleting.view === 'archived') archive.leave(deleting.item)
        else actions.leave(deleting.item)
        toast.success(t(($) => $.toasts.deleted))
      }}
      // Keeps the item until the dialog has faded out, because the dialog shows its title.
      onOpenChangeComplete={(isOpen) => !isOpen && setDeleting(null)}
    />
  )
  return { menuActions, dialog }
}
