import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useState, type FormEvent } from 'react'
import { toast } from 'sonner'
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
  useIsBusy(isSaving)
  const [next, setNext] = useState(noPassword)

  const save = async (event: FormEvent) => {
    event.preventDefault()
    if (!isPasswordReady(next) || isSaving) return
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
    <form onSubmit={(event) => void save(event)} className="contents">
      <DialogHeader>
        <DialogTitle>{t(($) => $.members.reset_password_title, { name: member.name })}</DialogTitle>
        <DialogDescription>{t(($) => $.members.reset_password_description)}</DialogDescription>
      </DialogHeader>
      <NewPasswordFields value={next} onChange={setNext} readOnly={isSaving} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          {t(($) => $.members.confirm_cancel)}
        </Button>
        <Button type="submit" disabled={!isPasswordReady(next)} loading={isSaving}>
          {t(($) => $.members.reset_password_confirm)}
        </Button>
      </DialogFooter>
    </form>
  )
}
