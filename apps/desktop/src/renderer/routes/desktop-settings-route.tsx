/*
 * Adds the daemon and update tabs to the shared settings page through its `extraDeviceTabs` prop,
 * so their content can stay in the desktop renderer.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SettingsPage } from '@quorvel/views/settings/screens/settings.tsx'
import { Download, Server } from 'lucide-react'
import { DaemonSettingsTab } from '../desktop-settings/daemon-settings-tab.tsx'
import { UpdatesSettingsTab } from '../desktop-settings/updates-settings-tab.tsx'

/** The settings page with additional tabs for desktop settings. */
export default function DesktopSettingsRoute() {
  // Both tab labels come from the `desktop` part of the `settings` texts.
  const { t } = useT('settings')
  return (
    <SettingsPage
      extraDeviceTabs={[
        { value: 'daemon', label: t(($) => $.desktop.daemon.title), icon: Server, content: <DaemonSettingsTab /> },
        { value: 'updates', label: t(($) => $.desktop.tabs.updates), icon: Download, content: <UpdatesSettingsTab /> },
      ]}
    />
  )
}
