import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { InputOTP, InputOTPGroup, InputOTPSlot } from '@quorvel/ui/components/input-otp.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useEffect, useState } from 'react'
import { SignInError } from './sign-in-message.tsx'
import { useSignInAction } from './use-sign-in-action.ts'

const LENGTH = 6
const FIELD = 'sign-in-code'

const focusSlot = (index: number) =>
  document.querySelectorAll<HTMLElement>('[data-slot=input-otp-slot]')[index]?.focus()

/** The step for entering the code from the email. A complete code is submitted immediately. */
export function CodeStep({ onSignedIn }: { onSignedIn: () => void }) {
  const { t } = useT('auth')
  const email = useSignInDraft((draft) => draft.email)
  const [code, setCode] = useState('')
  const [isNewCodeSent, setNewCodeSent] = useState(false)
  const verification = useSignInAction<'incomplete_code'>()
  const mail = useSignInAction()
  const fault = verification.fault ?? mail.fault

  useEffect(() => focusSlot(0), [])

  const verify = async (entered: string) => {
    setNewCodeSent(false)
    if (entered.length < LENGTH) {
      verification.setFault('incomplete_code')
      return focusSlot(entered.length)
    }
    if (await verification.run(() => useAuthStore.getState().verifyCode(email, entered))) return onSignedIn()
    return focusSlot(0)
  }
  const change = (next: string) => {
    verification.setFault(undefined)
    setCode(next)
    // `onValueComplete` is only called for a code that was incomplete before, but not if a refused one is typed over.
    const isTypedOver = code.length === LENGTH && next.length === LENGTH && next.startsWith(code.slice(0, -1))
    if (isTypedOver) void verify(next)
  }
  const sendAgain = async () => {
    setNewCodeSent(false)
    verification.setFault(undefined)
    if (!(await mail.run(() => useAuthStore.getState().sendCode(email)))) return
    setCode('')
    setNewCodeSent(true)
    focusSlot(0)
  }
  return (
    <>
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault()
          void verify(code)
        }}
      >
        <Label htmlFor={FIELD} className="mt-7">
          {t(($) => $.sign_in.code)}
        </Label>
        <InputOTP
          id={FIELD}
          length={LENGTH}
          className="mt-1.5"
          value={code}
          onValueChange={change}
          onValueComplete={(entered) => void verify(entered)}
          readOnly={verification.isBusy}
          aria-invalid={verification.fault === 'refused' || verification.fault === 'incomplete_code' || undefined}
          aria-describedby={fault && 'sign-in-error'}
        >
          <InputOTPGroup className="w-full">
            {Array.from({ length: LENGTH }, (_, index) => (
              <InputOTPSlot key={index} index={index} className="h-12 w-auto min-w-0 flex-1" />
            ))}
          </InputOTPGroup>
        </InputOTP>
        {fault && (
          <SignInError id="sign-in-error">
            {fault === 'refused' ? t(($) => $.sign_in.code_refused) : t(($) => $.sign_in.faults[fault])}
          </SignInError>
        )}
        <Button type="submit" size="lg" className="mt-3 h-10 w-full" loading={verification.isBusy}>
          {t(($) => $.sign_in.submit)}
        </Button>
      </form>
      <div className="mt-3 flex flex-col gap-1">
        <Button variant="ghost" size="lg" loading={mail.isBusy} onClick={() => void sendAgain()}>
          {t(($) => $.sign_in.send_again)}
        </Button>
        <Button variant="ghost" size="lg" onClick={() => useSignInDraft.setState({ step: 'email' })}>
          {t(($) => $.sign_in.other_email)}
        </Button>
      </div>
      <p role="status" className="mt-2 text-center text-label font-normal text-muted-foreground">
        {isNewCodeSent && t(($) => $.sign_in.new_code_sent)}
      </p>
    </>
  )
}
