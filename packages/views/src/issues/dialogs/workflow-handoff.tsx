import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { ModalProps } from '../../modals/modal-props.ts'
import {
  WorkflowHandoffConfirmDialog,
  type WorkflowHandoffConfirmDialogProps,
} from '../../workflows/workflow-handoff-confirm-dialog.tsx'

/** The data of the dialog "issue-workflow-handoff". */
export interface WorkflowHandoffIntent {
  issues: NonNullable<WorkflowHandoffConfirmDialogProps['issues']>
  count?: number
  /** The status that the issues move to. */
  status: string
  /** Called with the confirmed change, and with the ids of the issues that get another assignee. */
  write: (updates: IssueUpdate, changed: readonly string[]) => unknown
}

/**
 * Asks for confirmation before a new status assigns issues to somebody else. It is a separate modal, because callers such as menus
 * unmount before the user answers.
 */
export default function WorkflowHandoffModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { issues = [], count, status, write } = (data ?? {}) as Partial<WorkflowHandoffIntent>
  if (issues.length === 0 || !status || !write) return null
  return (
    <WorkflowHandoffConfirmDialog
      issues={open ? issues : null}
      count={count}
      toStatus={status}
      onCancel={onClose}
      onConfirm={({ stopPreviousRuns, changed }) => {
        onClose()
        write({ status, ...(stopPreviousRuns && { stop_previous_assignee_runs: true }) }, changed)
      }}
      onOpenChangeComplete={onOpenChangeComplete}
    />
  )
}
