import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { resetSignInDraft, useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { hasCurrentServerToken } from '@quorvel/core/platform/session-token.ts'
import { useEffect, useState, type ReactNode } from 'react'
import { AuthColumn, AuthHeading } from './auth-column.tsx'
import { isOnThisMachine, type CliCallback } from './cli-callback.ts'
import { CliStep } from './cli-step.tsx'
import { CodeStep } from './code-step.tsx'
import { EmailStep } from './email-step.tsx'
import type { DingTalkClient, OAuthClient } from './oauth-addresses.ts'
import { OtherWays } from './other-ways.tsx'
import { PasswordStep } from './password-step.tsx'
import { SignInError } from './sign-in-message.tsx'

export interface LoginPageProps {
  logo: ReactNode
  onSuccess: () => void
  /** A button for an additional way to sign in. */
  oidcAction?: ReactNode
  google?: OAuthClient | undefined
  /** Called instead of navigating to Google's sign-in page. */
  onGoogleLogin?: (() => void) | undefined
  dingTalk?: DingTalkClient | undefined
  onDingTalkLogin?: (() => void) | undefined
  /** Set if a command-line tool is waiting for an access token. */
  cliCallback?: CliCallback | undefined
  onTokenObtained?: () => void
  /** Shown at the bottom of the page. */
  extra?: ReactNode
}

export function LoginPage({ logo, onSuccess, cliCallback, onTokenObtained, extra, ...ways }: LoginPageProps) {
  const { t } = useT('auth')
  const step = useSignInDraft((draft) => draft.step)
  const email = useSignInDraft((draft) => draft.email)
  const user = useAuthStore((state) => state.user)
  const expired = useAuthStore((state) => state.expired)
  // An expired token is deleted. If it is still there, it couldn't be read.
  const isLocked = expired && hasCurrentServerToken()
  const callback = cliCallback && isOnThisMachine(cliCallback.url) ? cliCallback : undefined
  const [hasSignedInHere, setSignedInHere] = useState(false)
  const [cliAnswer, setCliAnswer] = useState<'failed' | 'declined'>()

  // Clears the form after the user has signed in, also if they have used another way such as a link.
  useEffect(
    () => () => {
      if (useAuthStore.getState().user) resetSignInDraft()
    },
    [],
  )
  const onSignedIn = () => {
    setSignedInHere(true)
    setCliAnswer(undefined)
    if (!callback) onSuccess()
  }
  const backToEmail = (answer: 'failed' | 'declined') => {
    setCliAnswer(answer)
    useSignInDraft.setState({ step: 'email' })
  }

  if (callback && user && !cliAnswer) {
    return (
      <AuthColumn foot={extra}>
        <AuthHeading logo={logo} title={t(($) => $.cli.title)}>
          {t(($) => $.cli.description, { email: user.email })}
        </AuthHeading>
        <CliStep
          {...{ callback, hasSignedInHere, onTokenObtained }}
          onFailure={() => backToEmail('failed')}
          onOtherAccount={() => backToEmail('declined')}
        />
      </AuthColumn>
    )
  }
  const isCliRefused = cliAnswer === 'failed' || (cliCallback && !callback)
  return (
    <AuthColumn foot={extra}>
      {step === 'code' ? (
        <AuthHeading logo={logo} title={t(($) => $.sign_in.code_title)}>
          {t(($) => $.sign_in.code_description, { email })}
        </AuthHeading>
      ) : (
        <AuthHeading logo={logo} title={t(($) => $.sign_in.title)}>
          {isLocked
            ? t(($) => $.sign_in.keychain_locked)
            : expired
              ? t(($) => $.sign_in.expired)
              : t(($) => $.sign_in.description)}
        </AuthHeading>
      )}
      {isCliRefused && <SignInError>{t(($) => $.errors.cli_auth_failed)}</SignInError>}
      {step === 'email' && <EmailStep otherWays={<OtherWays {...ways} />} />}
      {step === 'code' && <CodeStep onSignedIn={onSignedIn} />}
      {step === 'password' && <PasswordStep onSignedIn={onSignedIn} />}
    </AuthColumn>
  )
}
