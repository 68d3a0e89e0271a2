import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { receivesClicks } from '../../platform/window-drag.ts'

interface OnboardingLogoutButtonProps {
  /** Part of the layout, instead of floating in the window's corner. */
  inline?: boolean
}

export function OnboardingLogoutButton({ inline = false }: OnboardingLogoutButtonProps) {
  const { t } = useT('onboarding')
  const signOut = useLogout()
  return (
    <Button
      variant="ghost"
      size="sm"
      style={receivesClicks}
      className={inline ? undefined : 'absolute top-12 right-4 z-10'}
      onClick={signOut}
    >
      {t(($) => $.common.sign_out)}
    </Button>
  )
}
