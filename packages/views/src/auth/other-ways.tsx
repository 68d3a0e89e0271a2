import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { openExternal } from '../platform/open-external.ts'
import type { LoginPageProps } from './login-page.tsx'
import { dingTalkAddress, googleAddress } from './oauth-addresses.ts'

type OtherWaysProps = Pick<LoginPageProps, 'oidcAction' | 'google' | 'onGoogleLogin' | 'dingTalk' | 'onDingTalkLogin'>

/** Buttons for signing in without a code from an email. */
export function OtherWays({ oidcAction, google, onGoogleLogin, dingTalk, onDingTalkLogin }: OtherWaysProps) {
  const { t } = useT('auth')
  const leaveFor = (address: string) => openExternal(address, { webTarget: 'same-tab' })
  const withGoogle = onGoogleLogin ?? (google && (() => leaveFor(googleAddress(google))))
  const withDingTalk = onDingTalkLogin ?? (dingTalk && (() => leaveFor(dingTalkAddress(dingTalk))))
  return (
    <>
      {(withGoogle || withDingTalk || oidcAction) && (
        <div className="mt-4 flex flex-col gap-2">
          <p className="mb-2 flex items-center gap-3 text-caption text-faint-foreground before:h-px before:flex-1 before:bg-surface-border after:h-px after:flex-1 after:bg-surface-border">
            {t(($) => $.sign_in.or)}
          </p>
          {withGoogle && (
            <Button variant="secondary" size="lg" className="h-10" onClick={withGoogle}>
              {t(($) => $.sign_in.google)}
            </Button>
          )}
          {withDingTalk && (
            <Button variant="secondary" size="lg" className="h-10" onClick={withDingTalk}>
              {t(($) => $.sign_in.dingtalk)}
            </Button>
          )}
          {oidcAction}
        </div>
      )}
      <Button
        variant="ghost"
        size="lg"
        className="mt-1 h-10 w-full"
        onClick={() => useSignInDraft.setState({ step: 'password' })}
      >
        {t(($) => $.sign_in.use_password)}
      </Button>
    </>
  )
}
