import { useDeleteIssueWakeup } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { AlertDialog, AlertDialogTrigger } from '@quorvel/ui/components/alert-dialog.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { useWakeupDialogs } from '../rule/wakeup-dialogs.tsx'

interface DeleteWakeupProps {
  workspaceId: string
  wakeup: IssueWakeup
  onDeleted: () => void
}

export function DeleteWakeup({ workspaceId, wakeup, onDeleted }: DeleteWakeupProps) {
  const { t } = useT('issues')
  const { text } = useWakeupDialogs()
  const [open, setOpen] = useState(false)
  const { isPending, mutateAsync } = useDeleteIssueWakeup(workspaceId, wakeup.issue_id)
  const remove = async () => {
    try {
      await mutateAsync(wakeup.id)
      setOpen(false)
      onDeleted()
    } catch (failure) {
      toast.error(
        text.error(
          failure,
          t(($) => $.wakeups.detail.delete_error),
        ),
      )
    }
  }
  return (
    <AlertDialog open={open} onOpenChange={(next) => !isPending && setOpen(next)}>
      <AlertDialogTrigger
        render={
          <Button variant="ghost" size="xs" className="ml-auto text-destructive">
            {t(($) => $.wakeups.detail.delete)}
          </Button>
        }
      />
      <ConfirmContent
        title={t(($) => $.wakeups.detail.delete_title)}
        description={t(($) => $.wakeups.detail.delete_body, { agent: wakeup.agent_name })}
        cancelLabel={t(($) => $.wakeups.create.cancel)}
        confirmLabel={isPending ? t(($) => $.wakeups.detail.deleting) : t(($) => $.wakeups.detail.delete)}
        destructive
        busy={isPending}
        onConfirm={() => void remove()}
      />
    </AlertDialog>
  )
}
