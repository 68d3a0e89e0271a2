import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { takePendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { SignInError } from '@quorvel/views/auth/sign-in-message.tsx'
import { useSignInAction } from '@quorvel/views/auth/use-sign-in-action.ts'
import { useState } from 'react'
import { parseUrl } from '../../shared/parse-url.ts'
import { signInToken } from '../../shared/sign-in-link.ts'

/**
 * Signs in with the link that the browser should have opened. Systems open such links only with an installed
 * application, so they don't reach one that runs from its sources or from an AppImage.
 */
export function PastedLink() {
  const { t } = useT('auth')
  const [link, setLink] = useState('')
  const { isBusy, fault, setFault, run } = useSignInAction()

  const take = async (text: string) => {
    setLink(text)
    setFault(undefined)
    if (!text.trim()) return
    const url = parseUrl(text.trim())
    const token = url && signInToken(url)
    if (!token) setFault('refused')
    else if (await run(() => useAuthStore.getState().loginWithToken(token, () => true))) takePendingBrowserSignIn()
  }
  return (
    <div className="mt-2">
      <Label htmlFor="sign-in-link">{t(($) => $.sign_in.browser_link)}</Label>
      <Input
        id="sign-in-link"
        type="password" // the link contains a secret
        autoComplete="off"
        className="mt-1.5 h-10 px-3"
        aria-invalid={fault === 'refused' || undefined}
        aria-describedby={fault && 'sign-in-link-error'}
        readOnly={isBusy}
        value={link}
        onValueChange={(text) => void take(text)}
      />
      {fault && (
        <SignInError id="sign-in-link-error">
          {fault === 'refused' ? t(($) => $.sign_in.browser_link_refused) : t(($) => $.sign_in.faults[fault])}
        </SignInError>
      )}
    </div>
  )
}
