/*
 * Builds the settings tab for plugins from the current workspace and the role of the current
 * member. Managers get the section for publishing and installing, and members with another known
 * role get a read-only notice instead. The installed plugins are listed for both, with the right
 * to manage passed down to each entry.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { pluginInstallationsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Alert, AlertAction, AlertDescription, AlertTitle } from '@quorvel/ui/components/alert.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsReadOnlyNotice } from '../../settings/blocks/settings-read-only-notice.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { SettingsTab } from '../../settings/blocks/settings-tab.tsx'
import { InstalledPlugin } from './installed-plugin.tsx'
import { PluginsLoading } from './plugins-loading.tsx'
import { PublishAndInstall } from './publish-and-install.tsx'

/** The workspace's plugins. */
export function PluginsTab() {
  const { t } = useT('settings')
  const wsId = useCurrentWorkspace()?.id ?? ''
  const { role } = useCurrentMember(wsId)
  const canManage = isAdminRole(role)
  // The notice needs a known role as well as a missing right, so it doesn't flash up for an admin
  // whose membership is still loading.
  return (
    <SettingsTab title={t(($) => $.plugins.title)} scope="workspace">
      {role && !canManage && <SettingsReadOnlyNotice wsId={wsId} />}
      {canManage && <PublishAndInstall wsId={wsId} canManage={canManage} />}
      <SettingsSection title={t(($) => $.plugins.installed.title)}>
        <InstalledPlugins wsId={wsId} canManage={canManage} />
      </SettingsSection>
    </SettingsTab>
  )
}

/**
 * Picks one of four views by checking in order for a failure, no data yet, an empty list and
 * finally the plugins. The later checks read `data.plugins` and rely on the earlier ones having
 * returned when there is no data.
 */
function InstalledPlugins({ wsId, canManage }: { wsId: string; canManage: boolean }) {
  const { t } = useT('settings')
  const { data, error, refetch } = useQuery(pluginInstallationsOptions(wsId))
  // Only a failure without data replaces the list. If a later refetch fails, the plugins that were
  // loaded before stay visible.
  if (!data && error)
    return (
      <Alert variant="destructive" className="mt-2.5">
        <AlertTitle>{t(($) => $.plugins.load_failed)}</AlertTitle>
        <AlertDescription>{t(($) => $.plugins.load_failed_description)}</AlertDescription>
        <AlertAction>
          <Button variant="outline" size="sm" onClick={() => void refetch()}>
            {t(($) => $.layout.retry)}
          </Button>
        </AlertAction>
      </Alert>
    )
  if (!data) return <PluginsLoading />
  if (data.plugins.length === 0)
    return (
      <SettingsCard>
        <p className="px-4 py-4 text-muted-foreground">{t(($) => $.plugins.empty)}</p>
      </SettingsCard>
    )
  return data.plugins.map((installation) => (
    <InstalledPlugin key={installation.id} installation={installation} wsId={wsId} canManage={canManage} />
  ))
}
