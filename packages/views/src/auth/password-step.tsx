import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useState, type SubmitEvent } from 'react'
import { EmailField } from './email-field.tsx'
import { SignInError } from './sign-in-message.tsx'
import { useSignInAction } from './use-sign-in-action.ts'

export function PasswordStep({ onSignedIn }: { onSignedIn: () => void }) {
  const { t } = useT('auth')
  const [hadEmail] = useState(() => useSignInDraft.getState().email !== '')
  const [password, setPassword] = useState('')
  const { isBusy, fault, setFault, run } = useSignInAction<'incomplete_email' | 'no_password'>()

  const submit = async (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault()
    const form = event.currentTarget
    const email = useSignInDraft.getState().email.trim()
    if (!email || !form.checkValidity()) setFault(email && !password ? 'no_password' : 'incomplete_email')
    else if (await run(() => useAuthStore.getState().passwordLogin(email, password))) onSignedIn()
  }
  const isRefused = fault === 'refused'
  return (
    <>
      <form noValidate onSubmit={(event) => void submit(event)}>
        <EmailField
          isFaulty={isRefused || fault === 'incomplete_email'}
          describedBy={fault && 'sign-in-error'}
          readOnly={isBusy}
          isFirst={!hadEmail}
        />
        <Label htmlFor="sign-in-password" className="mt-4">
          {t(($) => $.sign_in.password)}
        </Label>
        <Input
          id="sign-in-password"
          type="password"
          name="password"
          autoComplete="current-password"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the email is there already
          autoFocus={hadEmail}
          required
          className="mt-1.5 h-10 px-3"
          aria-invalid={isRefused || fault === 'no_password' || undefined}
          aria-describedby={fault && 'sign-in-error'}
          readOnly={isBusy}
          value={password}
          onValueChange={setPassword}
        />
        {fault && (
          <SignInError id="sign-in-error">
            {isRefused ? t(($) => $.sign_in.password_refused) : t(($) => $.sign_in.faults[fault])}
          </SignInError>
        )}
        <Button type="submit" size="lg" className="mt-3 h-10 w-full" loading={isBusy}>
          {t(($) => $.sign_in.submit)}
        </Button>
      </form>
      <Button
        variant="ghost"
        size="lg"
        className="mt-3 h-10 w-full"
        onClick={() => useSignInDraft.setState({ step: 'email' })}
      >
        {t(($) => $.sign_in.use_code)}
      </Button>
    </>
  )
}
