import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode, SubmitEvent } from 'react'
import { EmailField } from './email-field.tsx'
import { SignInError } from './sign-in-message.tsx'
import { useSignInAction } from './use-sign-in-action.ts'

/** The first step of signing in. The user enters an email address or selects another way to sign in. */
export function EmailStep({ otherWays }: { otherWays: ReactNode }) {
  const { t } = useT('auth')
  const { isBusy, fault, setFault, run } = useSignInAction<'incomplete_email'>()

  const submit = async (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault()
    const email = useSignInDraft.getState().email.trim()
    if (!event.currentTarget.checkValidity() || !email) setFault('incomplete_email')
    else if (await run(() => useAuthStore.getState().sendCode(email))) useSignInDraft.setState({ email, step: 'code' })
  }
  return (
    <>
      <form noValidate onSubmit={(event) => void submit(event)}>
        <EmailField
          isFaulty={fault === 'incomplete_email' || fault === 'refused'}
          describedBy={fault && 'sign-in-error'}
          readOnly={isBusy}
        />
        {fault && (
          <SignInError id="sign-in-error">
            {fault === 'refused' ? t(($) => $.sign_in.email_refused) : t(($) => $.sign_in.faults[fault])}
          </SignInError>
        )}
        <Button type="submit" size="lg" className="mt-3 h-10 w-full" loading={isBusy}>
          {t(($) => $.sign_in.send_code)}
        </Button>
      </form>
      {otherWays}
    </>
  )
}
