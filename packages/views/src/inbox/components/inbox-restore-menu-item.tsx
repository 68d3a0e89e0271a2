import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useUnarchiveInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ArchiveRestore } from 'lucide-react'
import { toast } from 'sonner'

interface InboxRestoreMenuItemProps extends Pick<MenuPrimitives, 'Item'> {
  /** An archived notification. */
  itemId: string
}

export function InboxRestoreMenuItem({ itemId, Item }: InboxRestoreMenuItemProps) {
  const { t } = useT('inbox')
  const { t: ofIssues } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync: restore } = useUnarchiveInbox()
  // The menu has closed when the response arrives, so a callback of `mutate` would never run.
  const pick = async () => {
    try {
      await restore(itemId)
      toast.success(t(($) => $.toasts.unarchived))
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.errors.unarchive_failed),
        ),
      )
    }
  }
  return (
    <Item onClick={() => void pick()}>
      <ArchiveRestore />
      {ofIssues(($) => $.actions.restore_to_inbox)}
    </Item>
  )
}
