import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { WorkflowHandoffConfirmDialog } from '../../workflows/workflow-handoff-confirm-dialog.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'

/**
 * Asks for confirmation before a new status assigns the issue to somebody else. It is a separate modal, because callers such as menus
 * unmount before the user answers.
 */
export default function WorkflowHandoffModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('issues')
  const report = useReportedChange()
  const { mutateAsync: update } = useUpdateIssue()
  const [id, status] = [modalText(data, 'issueId'), modalText(data, 'status')]
  if (!id || !status) return null

  const move = async (stopPreviousRuns: boolean) => {
    onClose()
    await report(
      () => update({ id, status, ...(stopPreviousRuns && { stop_previous_assignee_runs: true }) }),
      t(($) => $.detail.update_failed),
    )
  }
  return (
    <WorkflowHandoffConfirmDialog
      issue={open ? { id, identifier: modalText(data, 'identifier') } : null}
      toStatus={status}
      onCancel={onClose}
      onConfirm={({ stopPreviousRuns }) => void move(stopPreviousRuns)}
      onOpenChangeComplete={onOpenChangeComplete}
    />
  )
}
