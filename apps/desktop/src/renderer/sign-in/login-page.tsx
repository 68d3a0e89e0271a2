/*
 * Lays out the desktop sign-in screen: the shared form with its browser sign-in methods and server
 * panel, and a picture beside it in windows at least 56.25rem wide. The form knows nothing of the
 * desktop, so what is specific to it goes in through props. Which browser methods appear depends
 * on the server's configuration.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { LoginPage } from '@quorvel/views/auth/login-page.tsx'
import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'
import { KeyRound } from 'lucide-react'
import { PastedLink } from './pasted-link.tsx'
import { DesktopServerConfigPanel, type ServerAddressProps } from './server-config-panel.tsx'
import { SignInPicture } from './sign-in-picture.tsx'
import { useBrowserSignIn } from './use-browser-sign-in.ts'

// No callback is needed, because the window reacts to the auth store.
const nothing = () => {}

export function DesktopLoginPage({ runtimeConfig, onServerConfigChange }: ServerAddressProps) {
  const { t } = useT('auth')
  // Both handlers are undefined until the server has reported the method. Without OIDC, the
  // condition for oidcAction falls back to isAwaited, so after a sign-in started with DingTalk
  // alone the status text and the field for pasting the link still appear, without the single
  // sign-on button.
  const { isAwaited, signInWithOidc, signInWithDingTalk } = useBrowserSignIn(runtimeConfig)
  return (
    <div className="grid h-dvh grid-rows-[minmax(0,1fr)] bg-page-canvas min-[56.25rem]:grid-cols-[minmax(30rem,1fr)_minmax(0,1.1fr)]">
      <div className="flex min-w-0 flex-col">
        <DragStrip />
        <LoginPage
          logo={<QuorvelIcon mode="intro" size={48} />}
          onSuccess={nothing}
          onDingTalkLogin={signInWithDingTalk}
          oidcAction={
            (signInWithOidc ?? isAwaited) && (
              <>
                {signInWithOidc && (
                  <Button variant="secondary" size="lg" className="h-10 w-full" onClick={signInWithOidc}>
                    <KeyRound />
                    {t(($) => $.sign_in.single_sign_on)}
                  </Button>
                )}
                <p
                  role="status"
                  className="text-center empty:-mt-2 text-label font-normal text-pretty text-muted-foreground"
                >
                  {isAwaited && t(($) => $.sign_in.continue_in_browser)}
                </p>
                {isAwaited && <PastedLink />}
              </>
            )
          }
          extra={<DesktopServerConfigPanel {...{ runtimeConfig, onServerConfigChange }} />}
        />
      </div>
      <SignInPicture />
    </div>
  )
}
