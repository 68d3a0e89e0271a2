import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { CSSProperties } from 'react'

/** It lies over the strip that moves the window. */
export const pressable = { WebkitAppRegion: 'no-drag' } as CSSProperties

interface OnboardingLogoutButtonProps {
  /** Within the frame of a step instead of over the corner of the window. */
  inline?: boolean
}

export function OnboardingLogoutButton({ inline = false }: OnboardingLogoutButtonProps) {
  const { t } = useT('onboarding')
  const signOut = useLogout()
  return (
    <Button
      variant="ghost"
      size="sm"
      style={pressable}
      className={inline ? undefined : 'absolute top-12 right-4 z-10'}
      onClick={signOut}
    >
      {t(($) => $.common.sign_out)}
    </Button>
  )
}
