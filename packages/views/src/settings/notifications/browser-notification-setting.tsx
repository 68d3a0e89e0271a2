/*
 * Shows the browser's notification permission as a settings row, with a button for as long as the
 * user has not decided. The answer to the browser's question goes into the row's state, which
 * selects both the text and the control.
 */
import {
  browserNotificationSettingAvailable,
  getWebNotificationPermission,
  requestWebNotificationPermission,
} from '@quorvel/core/inbox/web-notification.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState } from 'react'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'

/** Lets the user grant the permission for browser notifications. Hidden where that isn't available. */
export const BrowserNotificationSetting = () => (browserNotificationSettingAvailable() ? <PermissionRow /> : null)

/**
 * A component of its own, so that the permission is read only where the setting is available.
 */
function PermissionRow() {
  const { t } = useT('settings')
  // The function itself is passed, so React calls it once, on mount. A permission changed
  // elsewhere shows up only after a remount.
  const [permission, setPermission] = useState(getWebNotificationPermission)
  // Has a text for each of the three permission states. With `denied`, the text stands alone:
  // there is neither a button nor a badge.
  const description = {
    granted: t(($) => $.notifications.browser.granted),
    denied: t(($) => $.notifications.browser.denied),
    default: t(($) => $.notifications.browser.hint),
  }
  return (
    <SettingsCard>
      <SettingsRow
        anchor="browser"
        label={t(($) => $.notifications.browser.label)}
        description={description[permission]}
      >
        {permission === 'default' && (
          <Button
            variant="outline"
            size="sm"
            onClick={() => void requestWebNotificationPermission().then(setPermission)}
          >
            {t(($) => $.notifications.browser.enable)}
          </Button>
        )}
        {permission === 'granted' && (
          <span className="text-caption text-muted-foreground">{t(($) => $.notifications.browser.enabled_badge)}</span>
        )}
      </SettingsRow>
    </SettingsCard>
  )
}
