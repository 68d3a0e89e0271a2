import { issueStatusArchiveConflictCount } from '@quorvel/core/issue-statuses/archive-conflict.ts'
import { useArchiveIssueStatus } from '@quorvel/core/issue-statuses/status-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { useState } from 'react'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'
import { StatusIssuesButton } from './status-issues-button.tsx'

interface ArchiveStatusDialogProps {
  /** The status to archive. The dialog is open while this is set. */
  status: IssueStatus | undefined
  onClose: () => void
  onInspect: (status: IssueStatus) => void
}

export function ArchiveStatusDialog({ status, onClose, onInspect }: ArchiveStatusDialogProps) {
  const ws = useWorkspaceId()
  const archive = useArchiveIssueStatus()
  // Closes the dialog when the user switches to another workspace, because the status belongs to the previous one.
  const isOpen = status !== undefined && (!status.workspace_id || status.workspace_id === ws)
  const shown = useLastWhileOpen(isOpen, status)
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => !open && !archive.isPending && onClose()}>
      <AlertDialogContent>
        {shown && <Question key={shown.id} status={shown} {...{ onClose, onInspect, archive }} />}
      </AlertDialogContent>
    </AlertDialog>
  )
}

interface QuestionProps extends ArchiveStatusDialogProps {
  status: IssueStatus
  archive: ReturnType<typeof useArchiveIssueStatus>
}

function Question({ status, onClose, onInspect, archive: { isPending, mutateAsync } }: QuestionProps) {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  /** The number of issues that still have the status. Set when the server has refused to archive it for that reason. */
  const [count, setCount] = useState<number | null>(null)
  const isInUse = count !== null
  const submit = async () => {
    try {
      await mutateAsync(status.id)
      onClose()
    } catch (error) {
      const conflict = issueStatusArchiveConflictCount(error)
      if (conflict !== null) setCount(conflict)
      else
        showFailure(
          error,
          t(($) => $.issue_statuses.archive_dialog.failed),
        )
    }
  }
  return (
    <>
      <AlertDialogHeader>
        <AlertDialogTitle>
          {isInUse
            ? t(($) => $.issue_statuses.archive_dialog.in_use_title)
            : t(($) => $.issue_statuses.archive_dialog.title)}
        </AlertDialogTitle>
        <AlertDialogDescription>
          {isInUse
            ? t(($) => $.issue_statuses.archive_dialog.in_use, { count })
            : t(($) => $.issue_statuses.archive_dialog.description, { name: status.name })}
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        {isInUse && <StatusIssuesButton disabled={isPending} onClick={() => onInspect(status)} />}
        <AlertDialogCancel disabled={isPending}>{t(($) => $.issue_statuses.archive_dialog.cancel)}</AlertDialogCancel>
        <AlertDialogAction
          variant={isInUse ? 'outline' : 'destructive'}
          disabled={isPending}
          onClick={() => void submit()}
        >
          {isPending
            ? t(($) => $.issue_statuses.archive_dialog.archiving)
            : isInUse
              ? t(($) => $.issue_statuses.archive_dialog.retry)
              : t(($) => $.issue_statuses.archive_dialog.confirm)}
        </AlertDialogAction>
      </AlertDialogFooter>
    </>
  )
}
