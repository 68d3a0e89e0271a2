import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { githubInstallationsOptions } from '@quorvel/core/source-control/code-hosts.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../settings/blocks/settings-load-failure.tsx'
import { SettingsReadOnlyNotice } from '../settings/blocks/settings-read-only-notice.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import { GitHubRows } from './github-rows.tsx'
import { PullRequestLinkingSection } from './pull-request-linking-section.tsx'
import { RepositoriesSection } from './repositories-section.tsx'
import { useConnectGitHub } from './use-connect-github.ts'
import { useSettingSwitch } from './use-setting-switch.ts'
import { VCSConnectionRows } from './vcs-connection-rows.tsx'

/** The settings tab for code hosts, repositories and pull requests. */
export function CodeTab() {
  const workspace = useCurrentWorkspace()
  return workspace ? <CodeSettings key={workspace.id} workspace={workspace} /> : null
}

function CodeSettings({ workspace }: { workspace: Workspace }) {
  const { t } = useT('settings')
  const ws = workspace.id
  const { role } = useCurrentMember(ws)
  const isManager = isAdminRole(role)
  const connection = useConnectGitHub(ws)
  const installations = useQuery({ ...githubInstallationsOptions(ws), enabled: role !== null })
  const hasOwnHosts = useConfigStore(({ vcsIntegrationAvailable }) => vcsIntegrationAvailable)
  const settingSwitch = useSettingSwitch(workspace)
  const canManageGitHub = installations.data?.can_manage === true
  return (
    <SettingsTab title={t(($) => $.page.tabs.code)} scope="workspace">
      {role && !isManager && <SettingsReadOnlyNotice wsId={ws} />}
      <SettingsSection anchor="code-hosting" title={t(($) => $.code.hosting_title)}>
        {installations.error && !installations.data && (
          <SettingsLoadFailure text={t(($) => $.github.load_failed)} onRetry={() => void installations.refetch()} />
        )}
        {(installations.data || hasOwnHosts) && (
          <SettingsCard>
            {installations.data && (
              <GitHubRows
                workspace={workspace}
                list={installations.data}
                connection={connection}
                settingSwitch={settingSwitch}
              />
            )}
            {hasOwnHosts && <VCSConnectionRows />}
          </SettingsCard>
        )}
      </SettingsSection>
      <RepositoriesSection workspace={workspace} canManage={isManager} connection={connection} />
      <PullRequestLinkingSection
        workspace={workspace}
        settingSwitch={settingSwitch}
        canManageGitHub={canManageGitHub}
        canManage={isManager}
      />
    </SettingsTab>
  )
}
