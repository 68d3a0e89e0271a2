import { useT } from '@quorvel/core/lib/use-t.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ArchiveRestore } from 'lucide-react'
import { useRestoreInbox } from '../actions/use-archive-with-undo.ts'

interface InboxRestoreMenuItemProps extends Pick<MenuPrimitives, 'Item'> {
  /** The id of an archived notification. */
  itemId: string
}

export function InboxRestoreMenuItem({ itemId, Item }: InboxRestoreMenuItemProps) {
  const { t } = useT('issues')
  const restore = useRestoreInbox()
  return (
    <Item onClick={() => void restore(itemId)}>
      <ArchiveRestore />
      {t(($) => $.actions.restore_to_inbox)}
    </Item>
  )
}
