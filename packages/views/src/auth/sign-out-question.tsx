import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { hasUnsentText } from '@quorvel/core/drafts/draft-cleanup.ts'
import { reportPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { useState, type ReactNode } from 'react'
import { Confirm } from '../modals/confirm.tsx'
import { desktopAPI } from '../platform/desktop-bridge.ts'
import { localVoiceAPI } from '../platform/local-voice.ts'

interface SignOutQuestionProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks before signing out, because that deletes unsent text and recordings of dictations. */
export function SignOutQuestion(props: SignOutQuestionProps) {
  const { t } = useT('auth')
  const signOut = useLogout()
  return (
    <Confirm
      {...props}
      title={t(($) => $.sign_out.question)}
      description={t(($) => $.sign_out.effect)}
      cancelLabel={t(($) => $.sign_out.cancel)}
      confirmLabel={t(($) => $.sign_out.confirm)}
      destructive
      onConfirm={signOut}
    />
  )
}

/** Asks about half-filled forms in all windows, because signing out closes the other ones. */
function askAboutForms(proceed: () => void): void {
  const inAllWindows = desktopAPI()?.askAboutUnsavedText
  if (inAllWindows) void inAllWindows().then(proceed)
  else if (!askBeforeDiscarding(proceed, 'window')) proceed()
}

/** Signs out, but asks first if that would delete recordings, or unsaved or unsent text. Render `question` beside the button. */
export function useSignOut(): { signOut: () => void; question: ReactNode } {
  const logout = useLogout()
  const [isAsking, setAsking] = useState(false)
  const askOrSignOut = async () => {
    reportPendingText()
    const recordings = await localVoiceAPI()
      ?.history.list()
      .catch(() => [])
    if (recordings?.length || hasUnsentText()) setAsking(true)
    else logout()
  }
  const signOut = () => askAboutForms(() => void askOrSignOut())
  return { signOut, question: <SignOutQuestion open={isAsking} onOpenChange={setAsking} /> }
}
