import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '@quorvel/ui/components/ui/alert-dialog.tsx'
import { Button } from '@quorvel/ui/components/ui/button.tsx'

/** Asks first: unsent words can't be sent while the server is away, and go with the session. */
export function SignOutButton() {
  const { t } = useT('auth')
  const signOut = useLogout()
  return (
    <AlertDialog>
      <AlertDialogTrigger render={<Button variant="ghost" size="lg" className="h-10" />}>
        {t(($) => $.desktop.recovery.sign_out)}
      </AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.desktop.recovery.sign_out_question)}</AlertDialogTitle>
          <AlertDialogDescription>{t(($) => $.desktop.recovery.sign_out_effect)}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t(($) => $.desktop.recovery.cancel)}</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={signOut}>
            {t(($) => $.desktop.recovery.sign_out)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
