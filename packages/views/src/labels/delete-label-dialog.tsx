import { useDeleteLabel } from '@quorvel/core/labels/label-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { Confirm } from '../modals/confirm.tsx'

interface DeleteLabelDialogProps {
  /** The label to delete. The dialog is open while this is set. */
  label: WorkspaceLabel | undefined
  onClose: () => void
}

export function DeleteLabelDialog({ label, onClose }: DeleteLabelDialogProps) {
  const { t } = useT('settings')
  const { mutateAsync: deleteLabel } = useDeleteLabel()
  return (
    <Confirm
      open={label !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.labels.delete_dialog.title)}
      description={t(($) => $.labels.delete_dialog.description, {
        name: label?.name ?? '',
        count: label?.usage_count ?? 0,
      })}
      cancelLabel={t(($) => $.labels.delete_dialog.cancel)}
      confirmLabel={t(($) => $.labels.delete_dialog.confirm)}
      destructive
      failure={t(($) => $.labels.delete_dialog.failed)}
      onConfirm={() => label && deleteLabel({ id: label.id, resource_type: label.resource_type ?? 'issue' })}
    />
  )
}
