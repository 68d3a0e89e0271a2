import type { Locale } from '@quorvel/core/i18n/languages.ts'
import { DESKTOP_EMERGENCY_COPY } from './emergency-copy.ts'
import { resolveDesktopEmergencyLocale } from './emergency-locale.ts'
import { FullWindowNotice, MachineMessage } from './full-window-notice.tsx'

/** Without a server address there is nobody to sign in to. The main process reads the file once, so only a restart helps. */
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
