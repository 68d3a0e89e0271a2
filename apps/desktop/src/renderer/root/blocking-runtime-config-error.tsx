import type { Locale } from '@quorvel/core/i18n/languages.ts'
import { DESKTOP_EMERGENCY_COPY } from './emergency-copy.ts'
import { resolveDesktopEmergencyLocale } from './emergency-locale.ts'
import { FullWindowNotice, MachineMessage } from './full-window-notice.tsx'

/**
 * Shown if the configuration file is invalid, because the server's address is then unknown. The main process reads
 * it only at start-up, so the user has to restart.
 */
export function BlockingRuntimeConfigError({ locale, message }: { locale: Locale; message: string }) {
  const copy = DESKTOP_EMERGENCY_COPY[resolveDesktopEmergencyLocale(locale)]
  return (
    <FullWindowNotice role="alert" title={copy.configTitle}>
      <p className="text-body text-muted-foreground">
        {copy.configDescriptionBefore}
        <code className="font-mono text-caption text-foreground">~/.quorvel/desktop.json</code>
        {copy.configDescriptionAfter}
      </p>
      <MachineMessage>{message}</MachineMessage>
    </FullWindowNotice>
  )
}
