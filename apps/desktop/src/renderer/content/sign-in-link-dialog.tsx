import { useT } from '@quorvel/core/lib/use-t.ts'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import type { SignInQuestion } from './use-sign-in-tokens.ts'

/** Asks for confirmation before a link signs in to an account, and names that account. */
export function SignInLinkDialog({ question: { next, current, answer } }: { question: SignInQuestion }) {
  const { t } = useT('auth')
  return (
    <AlertDialog open onOpenChange={(open) => !open && answer(false)}>
      <ConfirmContent
        title={t(($) => $.sign_in_link.title, { name: next.name || next.email })}
        description={t(($) => $.sign_in_link.description, { email: next.email })}
        cancelLabel={t(($) => $.sign_in_link.cancel)}
        confirmLabel={t(($) => $.sign_in_link.confirm)}
        note={current && t(($) => $.sign_in_link.replaces, { email: current.email })}
        onConfirm={() => answer(true)}
      />
    </AlertDialog>
  )
}
