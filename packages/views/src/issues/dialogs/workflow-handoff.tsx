import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { WorkflowHandoffConfirmDialog } from '../../workflows/workflow-handoff-confirm-dialog.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import type { StatusPatch } from '../pickers/status-picker.tsx'

/** The data of the dialog "issue-workflow-handoff". */
export interface WorkflowHandoffIntent {
  issues: readonly Pick<Issue, 'id' | 'identifier'>[]
  /** The status that the issues move to. */
  status: string
  /** Moves several issues. A single one is moved by the dialog. */
  write?: (updates: StatusPatch) => unknown
}

/**
 * Asks for confirmation before a new status assigns issues to somebody else. It is a separate modal, because callers such as menus
 * unmount before the user answers.
 */
export default function WorkflowHandoffModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('issues')
  const report = useReportedChange()
  const { mutateAsync: update } = useUpdateIssue()
  const { issues = [], status, write } = (data ?? {}) as Partial<WorkflowHandoffIntent>
  const [issue] = issues
  if (!issue || !status) return null

  const move = async (stopPreviousRuns: boolean) => {
    onClose()
    const updates: StatusPatch = { status, ...(stopPreviousRuns && { stop_previous_assignee_runs: true }) }
    if (write) write(updates)
    else
      await report(
        () => update({ id: issue.id, ...updates }),
        t(($) => $.detail.update_failed),
      )
  }
  return (
    <WorkflowHandoffConfirmDialog
      issues={open ? issues : null}
      toStatus={status}
      onCancel={onClose}
      onConfirm={({ stopPreviousRuns }) => void move(stopPreviousRuns)}
      onOpenChangeComplete={onOpenChangeComplete}
    />
  )
}
