import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { LastWhileOpen } from '../../popups/last-while-open.tsx'
import { isPasswordReady, NewPasswordFields, noPassword } from '../account/new-password.tsx'

interface ResetPasswordDialogProps {
  ws: string
  /** The member whose password is reset. The dialog is open while this is set. */
  member: Member | undefined
  onBusyChange: (member: Member | undefined) => void
  onClose: () => void
}

/** Sets a new password for another user. Doesn't use a mutation, because the mutation cache would keep the password. */
export function ResetPasswordDialog({ member, ...props }: ResetPasswordDialogProps) {
  const isOpen = member !== undefined
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && props.onClose()}>
      <DialogContent>
        <LastWhileOpen open={isOpen}>
          {member && <PasswordForm key={member.id} member={member} {...props} />}
        </LastWhileOpen>
      </DialogContent>
    </Dialog>
  )
}

function PasswordForm({ ws, member, onBusyChange, onClose }: ResetPasswordDialogProps & { member: Member }) {
  const { t } = useT('settings')
  const { isRunning: isSaving, run } = useSingleChange()
  const [next, setNext] = useState(noPassword)

  const save = async () => {
    onBusyChange(member)
    const isDone = await run(
      () => api.resetMemberPassword(ws, member.id, { new_password: next.password }),
      t(($) => $.members.toast_password_reset_failed),
    )
    if (isDone) {
      toast.success(t(($) => $.members.toast_password_reset))
      onClose()
    }
    onBusyChange(undefined)
  }
  return (
    <DialogForm
      title={t(($) => $.members.reset_password_title, { name: member.name })}
      description={t(($) => $.members.reset_password_description)}
      cancelLabel={t(($) => $.members.confirm_cancel)}
      submitLabel={t(($) => $.members.reset_password_confirm)}
      isBusy={isSaving}
      disabled={!isPasswordReady(next)}
      onCancel={onClose}
      onSubmit={() => void save()}
    >
      <NewPasswordFields value={next} onChange={setNext} readOnly={isSaving} />
    </DialogForm>
  )
}
