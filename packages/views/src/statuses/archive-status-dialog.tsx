/*
 * Asks the user to confirm archiving an issue status and sends the request. If the server refuses
 * because issues still have the status, the same dialog switches to a second form with their
 * number, a retry and a button to inspect them. The parent opens and closes the dialog through
 * `status`, while `count` decides between the two forms.
 */
import { issueStatusArchiveConflictCount } from '@quorvel/core/issue-statuses/archive-conflict.ts'
import { useArchiveIssueStatus } from '@quorvel/core/issue-statuses/status-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import { useState } from 'react'
import { Confirm } from '../modals/confirm.tsx'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'
import { StatusIssuesButton } from './status-issues-button.tsx'

interface ArchiveStatusDialogProps {
  /** The status to archive. The dialog is open while this is set. */
  status: IssueStatus | undefined
  onClose: () => void
  onInspect: (status: IssueStatus) => void
}

export function ArchiveStatusDialog({ status, onClose, onInspect }: ArchiveStatusDialogProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { mutateAsync: archive } = useArchiveIssueStatus()
  /** The number of issues that still have the status. Set when the server has refused to archive it for that reason. */
  const [count, setCount] = useState<number | null>(null)
  // The check is against null, so even a count of 0 would select the second form.
  const isInUse = count !== null
  // Closes the dialog when the user switches to another workspace, because the status belongs to the previous one.
  const isOpen = status !== undefined && (!status.workspace_id || status.workspace_id === ws)
  // Supplies the status for the texts and the request when `status` itself may already be unset.
  // The hooks all stand above the early return, as React requires the same hooks on each render.
  const shown = useLastWhileOpen(isOpen, status)
  if (!shown) return null
  // Resolves to true after archiving and to false after a refusal with a count. Other errors are
  // thrown on to `Confirm`, which has the general failure text. A retry runs the same function, so
  // a second refusal with 3 instead of 12 issues updates the number shown.
  const submit = async () => {
    try {
      await archive(shown.id)
      return true
    } catch (error) {
      const conflict = issueStatusArchiveConflictCount(error)
      if (conflict === null) throw error
      setCount(conflict)
      return false
    }
  }
  return (
    <Confirm
      open={isOpen}
      onOpenChange={(open) => {
        if (open) return
        // Resets the form, because the component stays mounted and the next status would otherwise
        // open with the count of this one.
        setCount(null)
        onClose()
      }}
      title={
        isInUse
          ? t(($) => $.issue_statuses.archive_dialog.in_use_title)
          : t(($) => $.issue_statuses.archive_dialog.title)
      }
      description={
        isInUse
          ? t(($) => $.issue_statuses.archive_dialog.in_use, { count })
          : t(($) => $.issue_statuses.archive_dialog.description, { name: shown.name })
      }
      cancelLabel={t(($) => $.issue_statuses.archive_dialog.cancel)}
      confirmLabel={
        isInUse ? t(($) => $.issue_statuses.archive_dialog.retry) : t(($) => $.issue_statuses.archive_dialog.confirm)
      }
      busyLabel={t(($) => $.issue_statuses.archive_dialog.archiving)}
      failure={t(($) => $.issue_statuses.archive_dialog.failed)}
      destructive={!isInUse}
      onConfirm={submit}
    >
      {isInUse && (
        <StatusIssuesButton
          onClick={() => {
            // The count is cleared here too, since this path doesn't go through `onOpenChange`.
            setCount(null)
            onInspect(shown)
          }}
        />
      )}
    </Confirm>
  )
}
