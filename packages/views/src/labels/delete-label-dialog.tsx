import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useDeleteLabel } from '@quorvel/core/labels/label-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { toast } from 'sonner'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'

interface DeleteLabelDialogProps {
  /** The label to delete. The dialog is open while this is set. */
  label: WorkspaceLabel | undefined
  onClose: () => void
}

export function DeleteLabelDialog({ label, onClose }: DeleteLabelDialogProps) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const { isPending, mutateAsync } = useDeleteLabel()
  const shown = useLastWhileOpen(label !== undefined, label)
  const remove = async () => {
    if (!label) return
    try {
      await mutateAsync({ id: label.id, resource_type: label.resource_type ?? 'issue' })
      onClose()
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.labels.delete_dialog.failed),
        ),
      )
    }
  }
  return (
    <AlertDialog open={label !== undefined} onOpenChange={(open) => !open && onClose()}>
      <ConfirmContent
        title={t(($) => $.labels.delete_dialog.title)}
        description={t(($) => $.labels.delete_dialog.description, {
          name: shown?.name ?? '',
          count: shown?.usage_count ?? 0,
        })}
        cancelLabel={t(($) => $.labels.delete_dialog.cancel)}
        confirmLabel={t(($) => $.labels.delete_dialog.confirm)}
        destructive
        busy={isPending}
        onConfirm={() => void remove()}
      />
    </AlertDialog>
  )
}
