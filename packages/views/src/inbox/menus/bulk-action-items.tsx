/*
 * Renders the inbox's bulk commands as a fragment of menu items, so the caller supplies the
 * surrounding menu. Three items call their handler directly, while archiving everything goes
 * through a callback that lets the caller ask for confirmation first.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import type { useInboxBulkActions } from './use-bulk-actions.ts'

/**
 * Derived from the hook's return value, so a handler renamed there is reported here by the type
 * checker.
 */
type BulkActions = ReturnType<typeof useInboxBulkActions>

interface BulkActionItemsProps {
  actions: BulkActions
  /** Opens the confirmation dialog. */
  onArchiveAll: () => void
  /** Indents the texts, for a menu that also has items with icons. */
  inset?: boolean
}

export function BulkActionItems({ actions, onArchiveAll, inset = false }: BulkActionItemsProps) {
  const { t } = useT('inbox')
  return (
    <>
      <DropdownMenuItem inset={inset} onClick={actions.markAllRead}>
        {t(($) => $.menu.mark_all_read)}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuItem inset={inset} onClick={actions.archiveAllRead}>
        {t(($) => $.menu.archive_all_read)}
      </DropdownMenuItem>
      <DropdownMenuItem inset={inset} onClick={actions.archiveCompleted}>
        {t(($) => $.menu.archive_completed)}
      </DropdownMenuItem>
      <DropdownMenuItem inset={inset} onClick={onArchiveAll}>
        {t(($) => $.menu.archive_all)}
      </DropdownMenuItem>
    </>
  )
}
