/*
 * Supplies the shared confirmation dialog with its texts and with the deletion to run once the
 * user agrees. The issue id comes from the loosely typed modal data. The request is awaited first,
 * so the success toast and the way out follow only a deletion that succeeded, while a rejection
 * passes on to `Confirm`.
 */
import { useDeleteIssue } from '@quorvel/core/issues/mutations/delete-issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { useBackOrReplace } from '../../navigation/use-back-or-replace.ts'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'

/** Asks for confirmation before an issue is deleted. */
export default function DeleteIssueConfirmModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const leave = useBackOrReplace()
  const { mutateAsync: deleteIssue } = useDeleteIssue()
  return (
    <Confirm
      open={open}
      onOpenChange={onClose}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.delete_issue.title)}
      description={t(($) => $.delete_issue.description)}
      cancelLabel={t(($) => $.delete_issue.cancel)}
      confirmLabel={t(($) => $.delete_issue.confirm)}
      busyLabel={t(($) => $.delete_issue.deleting)}
      destructive
      failure={t(($) => $.delete_issue.toast_delete_failed)}
      onConfirm={async () => {
        const id = modalText(data, 'issueId')
        // Without an id there is nothing to delete, so no request goes out and no success is
        // announced.
        if (id === '') return
        await deleteIssue(id)
        toast.success(t(($) => $.delete_issue.toast_deleted))
        const fallbackPath = modalText(data, 'onDeletedFallbackPath')
        // A callback from the opener takes precedence over the fallback path. With neither, the
        // user stays on the current page.
        if (typeof data?.['onDeleted'] === 'function') data['onDeleted']()
        else if (fallbackPath) leave(fallbackPath)
      }}
    />
  )
}
