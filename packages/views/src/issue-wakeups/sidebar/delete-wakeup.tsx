import { useDeleteIssueWakeup } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { AlertDialogTrigger } from '@quorvel/ui/components/alert-dialog.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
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
  const { mutateAsync: deleteWakeup } = useDeleteIssueWakeup(workspaceId, wakeup.issue_id)
  return (
    <Confirm
      open={open}
      onOpenChange={setOpen}
      trigger={
        <AlertDialogTrigger
          render={
            <Button variant="ghost" size="xs" className="ml-auto text-destructive">
              {t(($) => $.wakeups.detail.delete)}
            </Button>
          }
        />
      }
      title={t(($) => $.wakeups.detail.delete_title)}
      description={t(($) => $.wakeups.detail.delete_body, { agent: wakeup.agent_name })}
      cancelLabel={t(($) => $.wakeups.create.cancel)}
      confirmLabel={t(($) => $.wakeups.detail.delete)}
      busyLabel={t(($) => $.wakeups.detail.deleting)}
      destructive
      onConfirm={async () => {
        try {
          await deleteWakeup(wakeup.id)
        } catch (failure) {
          toast.error(
            text.error(
              failure,
              t(($) => $.wakeups.detail.delete_error),
            ),
          )
          return false
        }
        onDeleted()
        return true
      }}
    />
  )
}
