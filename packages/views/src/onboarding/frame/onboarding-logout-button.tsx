/*
 * Renders a small ghost button that starts signing out through the useSignOut hook, either in the
 * flow of the layout or pinned to a corner.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useSignOut } from '../../auth/sign-out-question.tsx'
import { receivesClicks } from '../../platform/window-drag.ts'

interface OnboardingLogoutButtonProps {
  /** Part of the layout, instead of floating in the window's corner. */
  inline?: boolean
}

export function OnboardingLogoutButton({ inline = false }: OnboardingLogoutButtonProps) {
  const { t } = useT('onboarding')
  // The hook hands its question back as an element, so it has to be rendered below or it would not
  // appear.
  const { signOut, question } = useSignOut()
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        style={receivesClicks}
        className={inline ? undefined : 'absolute top-12 right-4 z-10'}
        onClick={signOut}
      >
        {t(($) => $.common.sign_out)}
      </Button>
      {question}
    </>
  )
}
