/*
 * Renders the settings page of the local daemon: two switches, the state of the command-line tool
 * and a list of diagnostics. `useDaemonSettings` supplies the status, the preferences and the
 * function that saves them, and the status is passed on to `Diagnostics`. Alerts for an expired
 * sign-in and for a daemon managed elsewhere appear above the card when the status calls for them.
 * Signing in again goes through `reauthenticateDaemon`, which doesn't touch the status here, so
 * that alert stays until a status with another state arrives.
 */
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Alert, AlertDescription, AlertTitle } from '@quorvel/ui/components/alert.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { openExternal } from '@quorvel/views/platform/open-external.ts'
import { SettingsCard } from '@quorvel/views/settings/blocks/settings-card.tsx'
import { SettingsRow } from '@quorvel/views/settings/blocks/settings-row.tsx'
import { SettingsSection } from '@quorvel/views/settings/blocks/settings-section.tsx'
import { SettingsTab } from '@quorvel/views/settings/blocks/settings-tab.tsx'
import { CircleAlert, Info, LogIn } from 'lucide-react'
import { useState } from 'react'
import { DAEMON_STATE_COLORS, daemonStateLabel, formatUptime } from './daemon-state.ts'
import { DiagnosticsRow } from './diagnostics-row.tsx'
import { installationGuide } from './project-pages.ts'
import { reauthenticateDaemon } from './reauthenticate-daemon.ts'
import { useDaemonSettings } from './use-daemon-settings.ts'

/** The daemon's status and the settings for starting and stopping it automatically. */
export function DaemonSettingsTab() {
  const { t } = useT('settings')
  // `change` turns its own failures into toasts, which is why the switches can discard its promise
  // with `void`.
  const { status, prefs, hasTool, isSaving, change } = useDaemonSettings(t)
  // Both switches share this flag, so a save started by one also blocks the other until it has
  // ended, successfully or not. `externallyManaged` may be undefined, and comparing it with true
  // keeps the result a plain boolean.
  const isFixed = isSaving || status.externallyManaged === true
  const toolState = () => {
    // Undefined means that no answer has come yet, which must not read as a missing tool. The
    // button for the installation guide compares with false for the same reason.
    if (hasTool === undefined) return t(($) => $.desktop.daemon.cli_checking)
    return hasTool ? t(($) => $.desktop.daemon.cli_installed) : t(($) => $.desktop.daemon.cli_missing)
  }
  return (
    <SettingsTab title={t(($) => $.desktop.daemon.title)}>
      {status.state === 'auth_expired' && <SignInExpired />}
      {status.externallyManaged && <ManagedElsewhere />}
      <SettingsCard>
        <SettingsRow
          label={t(($) => $.desktop.daemon.auto_start_title)}
          description={t(($) => $.desktop.daemon.auto_start_description)}
        >
          <Switch
            aria-label={t(($) => $.desktop.daemon.auto_start_title)}
            checked={prefs.autoStart}
            disabled={isFixed}
            onCheckedChange={(autoStart) => void change({ autoStart })}
          />
        </SettingsRow>
        <SettingsRow
          label={t(($) => $.desktop.daemon.auto_stop_title)}
          description={t(($) => $.desktop.daemon.auto_stop_description)}
        >
          <Switch
            aria-label={t(($) => $.desktop.daemon.auto_stop_title)}
            checked={prefs.autoStop}
            disabled={isFixed}
            onCheckedChange={(autoStop) => void change({ autoStop })}
          />
        </SettingsRow>
        <SettingsRow label={t(($) => $.desktop.daemon.cli_status)} description={toolState()}>
          {hasTool === false && (
            <Button variant="outline" size="sm" onClick={() => openExternal(installationGuide)}>
              {t(($) => $.desktop.daemon.installation_guide)}
            </Button>
          )}
        </SettingsRow>
      </SettingsCard>
      <Diagnostics status={status} />
    </SettingsTab>
  )
}

/**
 * Lets the user renew the daemon's sign-in. The busy flag covers the whole request and is cleared
 * after a failure too, so the user can try again.
 */
function SignInExpired() {
  const { t } = useT('settings')
  const [isBusy, setBusy] = useState(false)
  const signInAgain = async () => {
    setBusy(true)
    // Needs no try/finally, because `reauthenticateDaemon` catches its errors. If it could reject,
    // the button would stay in its loading state.
    await reauthenticateDaemon(t)
    setBusy(false)
  }
  return (
    <Alert variant="destructive" className="mt-4">
      <CircleAlert size={16} />
      <AlertTitle>{t(($) => $.desktop.daemon.signin_expired)}</AlertTitle>
      <AlertDescription>{t(($) => $.desktop.daemon.signin_expired_description)}</AlertDescription>
      <Button
        size="sm"
        variant="outline"
        className="col-start-2 mt-2 w-fit"
        loading={isBusy}
        onClick={() => void signInAgain()}
      >
        <LogIn />
        {t(($) => $.desktop.daemon.signin_again)}
      </Button>
    </Alert>
  )
}

/**
 * Explains why the switches are disabled and which commands to use instead. The commands are
 * literals between two translated texts, so a translation has to supply the words before and after
 * them but can't alter them.
 */
function ManagedElsewhere() {
  const { t } = useT('settings')
  const command = (text: string) => <code className="font-mono text-caption text-foreground">{text}</code>
  return (
    <Alert role="note" className="mt-4">
      <Info size={16} />
      <AlertDescription>
        {t(($) => $.desktop.daemon.external_description_before)} {command('quorvel daemon start')} /{' '}
        {command('quorvel daemon stop')}
        {t(($) => $.desktop.daemon.external_description_after)}
      </AlertDescription>
    </Alert>
  )
}

/**
 * Shows a dash for most facts that the status lacks; a missing profile reads "default" instead.
 * The numbers use `??`, so a workspace count of 0 is shown as 0, while the texts use `||`, so an
 * empty one counts as missing too.
 */
function Diagnostics({ status }: { status: DaemonStatus }) {
  const { t, i18n } = useT('settings')
  // `uptime` needs a string as its default because `formatUptime` matches a pattern against it. An
  // empty one has no parts and comes back empty, which the row turns into a dash.
  const { state, uptime = '', pid, daemonId, profile, serverUrl, deviceName, workspaceCount } = status
  return (
    <SettingsSection title={t(($) => $.desktop.daemon.diagnostics_title)}>
      <SettingsCard>
        <dl className="py-1.5">
          <DiagnosticsRow
            label={t(($) => $.desktop.daemon.state)}
            value={
              <span className="flex items-center gap-2">
                <span className={cn('size-2 flex-none rounded-full', DAEMON_STATE_COLORS[state])} />
                {daemonStateLabel(state, t)}
              </span>
            }
          />
          <DiagnosticsRow
            label={t(($) => $.desktop.daemon.uptime)}
            value={formatUptime(uptime, i18n.language) || '—'}
          />
          <DiagnosticsRow label="PID" value={pid ?? '—'} mono={pid !== undefined} />
          <DiagnosticsRow
            label={t(($) => $.desktop.daemon.daemon_id)}
            value={daemonId || '—'}
            mono={Boolean(daemonId)}
          />
          <DiagnosticsRow label={t(($) => $.desktop.daemon.profile)} value={profile || 'default'} />
          <DiagnosticsRow
            label={t(($) => $.desktop.daemon.server_url)}
            value={serverUrl || '—'}
            mono={Boolean(serverUrl)}
          />
          <DiagnosticsRow label={t(($) => $.desktop.daemon.device_name)} value={deviceName || '—'} />
          <DiagnosticsRow label={t(($) => $.desktop.daemon.workspaces)} value={workspaceCount ?? '—'} />
        </dl>
      </SettingsCard>
    </SettingsSection>
  )
}
