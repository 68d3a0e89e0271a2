/*
 * Puts the caller's message and a retry button into a settings card, as an alert that screen
 * readers announce when it appears.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SettingsCard } from './settings-card.tsx'

interface SettingsLoadFailureProps {
  text: string
  /**
   * Nothing is tracked here, so the message stays until the caller stops rendering it.
   */
  onRetry: () => void
}

/** Error message with a retry button, for settings that couldn't be loaded. */
export function SettingsLoadFailure({ text, onRetry }: SettingsLoadFailureProps) {
  const { t } = useT('settings')
  return (
    <SettingsCard>
      <div role="alert" className="flex items-center justify-between gap-4 py-3 pr-3 pl-4">
        {text}
        <Button variant="outline" size="sm" onClick={onRetry}>
          {t(($) => $.layout.retry)}
        </Button>
      </div>
    </SettingsCard>
  )
}
