import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { AuthColumn, AuthHeading } from '@quorvel/views/auth/auth-column.tsx'
import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'
import { DesktopServerConfigPanel, type ServerAddressProps } from './server-config-panel.tsx'
import { SignOutButton } from './sign-out-button.tsx'

export interface DesktopAuthRecoveryPageProps {
  /**
   * Lets the user sign out or choose another server. Missing in issue windows, where neither would affect the main
   * windows.
   */
  server?: ServerAddressProps
  /** Replaces the default action, which checks the session again. */
  onRetry?: () => void
  isRetrying?: boolean
}

/**
 * Shown while the server can't be reached to check the session. A main window also lets the user sign out or choose
 * another server, because this one may never return.
 */
export function DesktopAuthRecoveryPage({ onRetry, isRetrying = false, server }: DesktopAuthRecoveryPageProps) {
  const { t } = useT('auth')
  const retry = onRetry ?? (() => useAuthStore.getState().retryAuthentication())
  return (
    <div className="flex h-dvh flex-col bg-page-canvas">
      <DragStrip />
      <AuthColumn foot={server && <DesktopServerConfigPanel {...server} />}>
        <AuthHeading logo={<QuorvelIcon size={48} />} title={t(($) => $.desktop.recovery.title)}>
          {t(($) => $.desktop.recovery.description)}
        </AuthHeading>
        <div className="mt-7 flex flex-col gap-1">
          {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- retrying is what most users want here */}
          <Button size="lg" className="h-10" autoFocus loading={isRetrying} onClick={retry}>
            {isRetrying ? t(($) => $.desktop.recovery.retrying) : t(($) => $.desktop.recovery.retry)}
          </Button>
          {server ? <SignOutButton /> : <CloseWindowButton />}
        </div>
      </AuthColumn>
    </div>
  )
}

function CloseWindowButton() {
  const { t } = useT('settings')
  return (
    <Button variant="ghost" size="lg" className="h-10" onClick={() => window.desktopAPI?.closeWindow()}>
      {t(($) => $.desktop.errors.close_window)}
    </Button>
  )
}
