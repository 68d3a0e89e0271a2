/*
 * Renders an ellipsis button whose menu opens the section's filter and, if `bulk` is set, offers
 * actions for the whole list. Choosing to archive everything only sets local state that opens a
 * confirmation dialog, and the archive runs when that dialog confirms. The filter menu itself
 * isn't rendered here: the parent shows it and anchors it to this button through `triggerRef`.
 */
import type { FilteredInboxRows } from '@quorvel/core/inbox/use-filtered-inbox-rows.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Ellipsis, ListFilter } from 'lucide-react'
import { useState, type RefObject } from 'react'
import { TREE_ROW_BUTTON_CLASS } from '../../layout/list-column/panel-row.ts'
import type { InboxActions } from '../actions/use-inbox-actions.ts'
import { BulkActionItems } from '../menus/bulk-action-items.tsx'
import { InboxArchiveAllDialog } from '../menus/inbox-dialogs.tsx'
import { useInboxBulkActions } from '../menus/use-bulk-actions.ts'

interface InboxSectionActionsProps {
  /**
   * Narrowed to the one action that the bulk actions need, so a caller doesn't have to provide the
   * rest.
   */
  actions: Pick<InboxActions, 'archiveBatch'>
  list: FilteredInboxRows
  /** Whether to show the actions for all notifications. They are only available in the inbox tab. */
  bulk: boolean
  triggerRef: RefObject<HTMLButtonElement | null>
  /**
   * Keeps the button highlighted and opaque while the filter menu is anchored to it, even if the
   * pointer has left the heading.
   */
  filterOpen: boolean
  onOpenFilter: () => void
  className?: string
}

/** The buttons of the section's heading: the filter menu, and the menu with the actions for all notifications. */
export function InboxSectionActions({
  actions,
  list,
  bulk,
  triggerRef,
  filterOpen,
  onOpenFilter,
  className,
}: InboxSectionActionsProps) {
  const { t } = useT('inbox')
  const { t: ofLayout } = useT('layout')
  const bulkActions = useInboxBulkActions(actions, list)
  // The dialog is a sibling of the dropdown menu, not a child, so it stays mounted when choosing
  // an item closes the menu.
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          ref={triggerRef}
          aria-label={ofLayout(($) => $.panels.work.inbox_actions)}
          className={cn(TREE_ROW_BUTTON_CLASS, className, filterOpen && 'bg-accent text-foreground opacity-100')}
        >
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent side="right" align="start" className="w-auto">
          <DropdownMenuItem onClick={onOpenFilter}>
            <ListFilter />
            {t(($) => $.filters.tooltip)}
          </DropdownMenuItem>
          {bulk && (
            <>
              <DropdownMenuSeparator />
              <BulkActionItems inset actions={bulkActions} onArchiveAll={() => setAsking(true)} />
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <InboxArchiveAllDialog
        open={isAsking}
        count={list.rows.length}
        onClose={() => setAsking(false)}
        onConfirm={bulkActions.archiveAll}
      />
    </>
  )
}
