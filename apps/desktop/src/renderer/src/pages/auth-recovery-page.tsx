import type { ServerAddressProps } from './server-config-panel.tsx'

export interface DesktopAuthRecoveryPageProps extends ServerAddressProps {
  onRetry?: () => void
  isRetrying?: boolean
}

export function DesktopAuthRecoveryPage(_: DesktopAuthRecoveryPageProps) {
  return null
}
