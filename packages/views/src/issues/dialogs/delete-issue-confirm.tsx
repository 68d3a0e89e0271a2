import { useDeleteIssue } from '@quorvel/core/issues/mutations/delete-issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useBackOrReplace } from '../../navigation/use-back-or-replace.ts'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'

/** Asks for confirmation before an issue is deleted. */
export default function DeleteIssueConfirmModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const failureText = useFailureText()
  const leave = useBackOrReplace()
  const { mutateAsync: deleteIssue } = useDeleteIssue()
  const [isDeleting, setDeleting] = useState(false)

  const confirm = async () => {
    const id = modalText(data, 'issueId')
    if (id === '' || isDeleting) return
    setDeleting(true)
    try {
      await deleteIssue(id)
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.delete_issue.toast_delete_failed),
        ),
      )
      setDeleting(false)
      return
    }
    toast.success(t(($) => $.delete_issue.toast_deleted))
    onClose()
    const fallbackPath = modalText(data, 'onDeletedFallbackPath')
    if (typeof data?.['onDeleted'] === 'function') data['onDeleted']()
    else if (fallbackPath) leave(fallbackPath)
  }
  return (
    <AlertDialog
      open={open}
      onOpenChange={(isOpen) => !isOpen && !isDeleting && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
    >
      <ConfirmContent
        title={t(($) => $.delete_issue.title)}
        description={t(($) => $.delete_issue.description)}
        cancelLabel={t(($) => $.delete_issue.cancel)}
        confirmLabel={isDeleting ? t(($) => $.delete_issue.deleting) : t(($) => $.delete_issue.confirm)}
        destructive
        busy={isDeleting}
        onConfirm={() => void confirm()}
      />
    </AlertDialog>
  )
}
