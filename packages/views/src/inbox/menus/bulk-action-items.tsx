import { useT } from '@quorvel/core/lib/use-t.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { useInboxBulkActions } from './use-bulk-actions.ts'

type BulkActions = ReturnType<typeof useInboxBulkActions>

interface BulkActionItemsProps {
  actions: BulkActions
  /** Opens the confirmation dialog. */
  onArchiveAll: () => void
}

export function BulkActionItems({ actions, onArchiveAll }: BulkActionItemsProps) {
  const { t } = useT('inbox')
  return (
    <>
      <DropdownMenuItem onClick={actions.markAllRead}>{t(($) => $.menu.mark_all_read)}</DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={actions.archiveAllRead}>{t(($) => $.menu.archive_all_read)}</DropdownMenuItem>
      <DropdownMenuItem onClick={actions.archiveCompleted}>{t(($) => $.menu.archive_completed)}</DropdownMenuItem>
      <DropdownMenuItem onClick={onArchiveAll}>{t(($) => $.menu.archive_all)}</DropdownMenuItem>
    </>
  )
}
