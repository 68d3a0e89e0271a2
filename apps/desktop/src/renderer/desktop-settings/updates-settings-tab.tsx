/*
 * Renders the settings page for updates: the installed version, a switch for automatic updates and
 * a button that checks now. The saved preference and the progress of a check live in two separate
 * hooks, so saving one doesn't block the other. The check state decides the button's text and
 * whether it can be pressed, and `CheckStatus` turns it into a line below the description.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { SettingsCard } from '@quorvel/views/settings/blocks/settings-card.tsx'
import { SettingsRow } from '@quorvel/views/settings/blocks/settings-row.tsx'
import { SettingsTab } from '@quorvel/views/settings/blocks/settings-tab.tsx'
import { Check, CircleAlert, Download, type LucideIcon } from 'lucide-react'
import { useUpdateCheck, type UpdateCheckState } from './update-check.ts'
import { useAutomaticUpdates } from './use-automatic-updates.ts'

/** Shows the installed version and lets the user check for updates. */
export function UpdatesSettingsTab() {
  const { t } = useT('settings')
  const automatic = useAutomaticUpdates(t)
  const { state, check } = useUpdateCheck()
  // Only the check itself shows the button as loading. During the download that may follow, the
  // state is "available" and the button is disabled instead.
  const isChecking = state.status === 'checking'
  // A failed download also offers "retry", since the button starts a new check in either case.
  const action = () => {
    if (isChecking) return t(($) => $.desktop.updates.checking)
    return state.status === 'error' ? t(($) => $.desktop.updates.retry) : t(($) => $.desktop.updates.check_now)
  }
  return (
    <SettingsTab title={t(($) => $.desktop.updates.title)}>
      <SettingsCard>
        <SettingsRow label={t(($) => $.desktop.updates.current_version)}>
          <span className="font-mono text-caption text-muted-foreground select-text">
            v{window.desktopAPI?.appInfo.version}
          </span>
        </SettingsRow>
        <SettingsRow
          label={t(($) => $.desktop.updates.automatic_updates_title)}
          description={t(($) => $.desktop.updates.automatic_updates_description)}
        >
          <Switch
            aria-label={t(($) => $.desktop.updates.automatic_updates_title)}
            checked={automatic.isOn}
            disabled={automatic.isBusy}
            onCheckedChange={(wish) => void automatic.change(wish)}
          />
        </SettingsRow>
        <SettingsRow
          align="start"
          label={t(($) => $.desktop.updates.check_section_title)}
          description={
            <>
              {t(($) => $.desktop.updates.check_section_description)}
              <CheckStatus state={state} />
            </>
          }
        >
          <Button
            variant="outline"
            size="sm"
            className="my-1.25" // centres it on the label and description, also when a status line appears below
            loading={isChecking}
            disabled={state.status === 'available'}
            onClick={() => void check()}
          >
            {action()}
          </Button>
        </SettingsRow>
      </SettingsCard>
    </SettingsTab>
  )
}

/**
 * Describes the result of the last check or download. `latestVersion` and `reason` exist only for
 * some states, so each case reads just the fields its status guarantees.
 */
function CheckStatus({ state }: { state: UpdateCheckState }) {
  const { t } = useT('settings')
  const line = (Icon: LucideIcon, text: string) => (
    <span className="mt-1.5 flex items-center gap-1.5 text-foreground">
      <Icon size={14} className="flex-none" />
      {text}
    </span>
  )
  const content = () => {
    switch (state.status) {
      case 'available':
        return line(
          Download,
          t(($) => $.desktop.updates.downloading, { version: state.latestVersion }),
        )
      case 'downloaded':
        return line(
          Check,
          t(($) => $.desktop.updates.download_ready, { version: state.latestVersion }),
        )
      case 'up-to-date':
        return line(
          Check,
          t(($) => $.desktop.updates.up_to_date),
        )
      case 'error':
        return line(
          CircleAlert,
          t(($) => $.desktop.updates[failure(state)]),
        )
      // Reached for "idle" and "checking", the latter being shown by the button. Emptying the line
      // during a check also makes a repeated result a change that can be announced again.
      default:
        return null
    }
  }
  // Always rendered, because screen readers announce changes only in a live region that already exists.
  return <span role="status">{content()}</span>
}

/**
 * Picks the key of the error text. A failed download has one text for every reason, while a failed
 * check has one per reason: "network" gives `check_network` and "unknown" gives `check_failed`. A
 * new reason therefore needs a text whose key is `check_` followed by its name.
 */
function failure({ reason, downloading }: Extract<UpdateCheckState, { status: 'error' }>): string {
  if (downloading) return 'download_failed'
  return reason === 'unknown' ? 'check_failed' : `check_${reason}`
}
