import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { AlertDialog, AlertDialogTrigger } from '@quorvel/ui/components/alert-dialog.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'

/** Asks for confirmation, because unsent text is lost: it can't be sent while the server is unreachable. */
export function SignOutButton() {
  const { t } = useT('auth')
  const signOut = useLogout()
  return (
    <AlertDialog>
      <AlertDialogTrigger render={<Button variant="ghost" size="lg" className="h-10" />}>
        {t(($) => $.desktop.recovery.sign_out)}
      </AlertDialogTrigger>
      <ConfirmContent
        title={t(($) => $.desktop.recovery.sign_out_question)}
        description={t(($) => $.desktop.recovery.sign_out_effect)}
        cancelLabel={t(($) => $.desktop.recovery.cancel)}
        confirmLabel={t(($) => $.desktop.recovery.sign_out)}
        destructive
        onConfirm={signOut}
      />
    </AlertDialog>
  )
}
