import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { toast } from 'sonner'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

interface DeleteViewDialogProps {
  /** Null while the dialog is closed. */
  view: IssueView | null
  onOpenChange: (open: boolean) => void
  onConfirm: (view: IssueView) => Promise<unknown>
}

export function DeleteViewDialog({ view, onOpenChange, onConfirm }: DeleteViewDialogProps) {
  const { t } = useT('issues')
  const shown = useLastWhileOpen(view !== null, view)
  const name = shown?.name ?? ''
  const confirm = async () => {
    if (!view) return
    onOpenChange(false)
    try {
      await onConfirm(view)
      toast.success(t(($) => $.views.toast_deleted))
    } catch {
      toast.error(t(($) => $.views.toast_delete_failed))
    }
  }
  return (
    <AlertDialog open={view !== null} onOpenChange={onOpenChange}>
      <ConfirmContent
        title={t(($) => $.views.delete_title)}
        description={
          shown?.visibility === 'workspace'
            ? t(($) => $.views.delete_description_shared, { name })
            : t(($) => $.views.delete_description, { name })
        }
        cancelLabel={t(($) => $.views.cancel)}
        confirmLabel={t(($) => $.views.delete)}
        destructive
        onConfirm={() => void confirm()}
      />
    </AlertDialog>
  )
}
