import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

interface QuickActionBlockedDialogProps {
  /** The rejected action. The dialog is open while this is set. */
  action: QuickAction | null
  onClose: () => void
}

/** Tells the user that the server has rejected a quick action and that no comment was posted. */
export function QuickActionBlockedDialog({ action, onClose }: QuickActionBlockedDialogProps) {
  const { t } = useT('issues')
  const open = action !== null
  const name = useLastWhileOpen(open, action?.name ?? '')
  return (
    <AlertDialog open={open} onOpenChange={(next) => !next && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.detail.quick_action_blocked_title)}</AlertDialogTitle>
          <AlertDialogDescription>{t(($) => $.detail.quick_action_blocked_body, { name })}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogAction onClick={onClose}>{t(($) => $.detail.quick_action_blocked_ok)}</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
