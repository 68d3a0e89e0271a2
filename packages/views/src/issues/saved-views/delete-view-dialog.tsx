import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'

interface DeleteViewDialogProps {
  /** Null while the dialog is closed. */
  view: IssueView | null
  onOpenChange: (open: boolean) => void
  onConfirm: (view: IssueView) => Promise<unknown>
}

export function DeleteViewDialog({ view, onOpenChange, onConfirm }: DeleteViewDialogProps) {
  const { t } = useT('issues')
  const name = view?.name ?? ''
  const remove = async () => {
    if (!view) return
    try {
      await onConfirm(view)
      toast.success(t(($) => $.views.toast_deleted))
    } catch {
      toast.error(t(($) => $.views.toast_delete_failed))
    }
  }
  return (
    <Confirm
      open={view !== null}
      onOpenChange={onOpenChange}
      title={t(($) => $.views.delete_title)}
      description={
        view?.visibility === 'workspace'
          ? t(($) => $.views.delete_description_shared, { name })
          : t(($) => $.views.delete_description, { name })
      }
      cancelLabel={t(($) => $.views.cancel)}
      confirmLabel={t(($) => $.views.delete)}
      destructive
      onConfirm={() => void remove()}
    />
  )
}
