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
import { useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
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
  const [isSaving, setSaving] = useState(false)
  const isOpen = member !== undefined
  return (
    <Dialog open={isOpen} isBusy={isSaving} onOpenChange={(open) => !open && props.onClose()}>
      <DialogContent>
        <LastWhileOpen open={isOpen}>
          {member && (
            <PasswordForm key={member.id} member={member} isSaving={isSaving} setSaving={setSaving} {...props} />
          )}
        </LastWhileOpen>
      </DialogContent>
    </Dialog>
  )
}

interface PasswordFormProps extends ResetPasswordDialogProps {
  member: Member
  isSaving: boolean
  setSaving: (isSaving: boolean) => void
}

function PasswordForm({ ws, member, isSaving, setSaving, onBusyChange, onClose }: PasswordFormProps) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const [next, setNext] = useState(noPassword)

  const save = async (event: FormEvent) => {
    event.preventDefault()
    if (!isPasswordReady(next) || isSaving) return
    setSaving(true)
    onBusyChange(member)
    const isDone = await report(
      () => api.resetMemberPassword(ws, member.id, { new_password: next.password }),
      t(($) => $.members.toast_password_reset_failed),
    )
    if (isDone) {
      toast.success(t(($) => $.members.toast_password_reset))
      onClose()
    }
    onBusyChange(undefined)
    setSaving(false)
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
