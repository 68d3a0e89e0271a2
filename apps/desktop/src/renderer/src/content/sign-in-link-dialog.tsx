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
} from '@quorvel/ui/components/ui/alert-dialog.tsx'
import type { SignInQuestion } from './use-sign-in-tokens.ts'

/** Names the account that a link would sign in to. */
export function SignInLinkDialog({ question: { next, current, answer } }: { question: SignInQuestion }) {
  const { t } = useT('auth')
  return (
    <AlertDialog open onOpenChange={(open) => !open && answer(false)}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.sign_in_link.title, { name: next.name || next.email })}</AlertDialogTitle>
          <AlertDialogDescription>{t(($) => $.sign_in_link.description, { email: next.email })}</AlertDialogDescription>
          {current && (
            <AlertDialogDescription>
              {t(($) => $.sign_in_link.replaces, { email: current.email })}
            </AlertDialogDescription>
          )}
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t(($) => $.sign_in_link.cancel)}</AlertDialogCancel>
          <AlertDialogAction onClick={() => answer(true)}>{t(($) => $.sign_in_link.confirm)}</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
