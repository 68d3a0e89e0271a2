import { captureException } from '@quorvel/core/analytics/analytics.ts'
import { ErrorBoundary } from '@quorvel/ui/components/error-boundary.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useEffect, type ReactNode } from 'react'
import { DESKTOP_EMERGENCY_COPY } from './emergency-copy.ts'
import { resolveDesktopEmergencyLocale } from './emergency-locale.ts'
import { FullWindowNotice, MachineMessage } from './full-window-notice.tsx'

/**
 * Catches errors that no inner boundary has caught. It offers only a reload, because the stores still hold the
 * state that caused the error.
 */
export function AppCrashBoundary({ children }: { children: ReactNode }) {
  return (
    <ErrorBoundary
      onError={(error) => captureException(error, { source: 'desktop-renderer-boundary' })}
      fallback={(error) => <CrashFallback error={error} />}
    >
      {children}
    </ErrorBoundary>
  )
}

export function CrashFallback({ error }: { error: unknown }) {
  const copy = DESKTOP_EMERGENCY_COPY[resolveDesktopEmergencyLocale()]
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  // Quitting and signing out wait for a response from every page. A crashed page has no text to ask about.
  useEffect(() => window.desktopAPI?.onQuitRequest(() => false), [])
  return (
    <FullWindowNotice role="alert" title={copy.crashTitle}>
      <p className="text-body text-muted-foreground">{copy.crashDescription}</p>
      <MachineMessage>{message || copy.crashFallbackError}</MachineMessage>
      <Button onClick={() => window.location.reload()}>{copy.reload}</Button>
    </FullWindowNotice>
  )
}
