/*
 * Renders the GitHub part of the code host settings: one row for GitHub itself with its status,
 * connect button and pause menu, then a row for each installation. The installation list, the
 * connect flow and the setting switch come in as props, so the only state kept here is the
 * installation that is waiting for a confirmed disconnect. A disconnect button sets that state,
 * which opens the dialog; confirming deletes the installation through the API and then refreshes
 * the cached GitHub entry. Being connected and being enabled are separate facts, and the status,
 * menu and explanatory text combine the two.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { GitHubInstallation } from '@quorvel/core/api/endpoints/source-control.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { codeHostKeys } from '@quorvel/core/source-control/code-hosts.ts'
import { deriveGitHubSettings } from '@quorvel/core/source-control/source-control-settings.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { CornerDownRight, Ellipsis, Pause, Play, Unplug } from 'lucide-react'
import { Fragment, useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../modals/confirm.tsx'
import { GithubIcon } from '../projects/fields/repository-icon.tsx'
import { HostRow } from './host-row.tsx'
import { HostStatus } from './host-status.tsx'
import type { GitHubConnection } from './use-connect-github.ts'
import type { SettingSwitch } from './use-setting-switch.ts'

/** Environment variables that the server needs for its GitHub App. */
const APP_VARIABLES = [
  'GITHUB_APP_SLUG',
  'GITHUB_WEBHOOK_SECRET',
  'GITHUB_APP_CLIENT_ID',
  'GITHUB_APP_CLIENT_SECRET',
  'GITHUB_APP_ID',
]
/**
 * Kept apart from the list above because the sentence that names the variables puts a translated
 * joining word before this last one.
 */
const LAST_APP_VARIABLE = 'GITHUB_APP_PRIVATE_KEY'

/**
 * `list.can_manage` decides whether buttons appear at all, while `list.configured` only decides
 * whether the connect button can be pressed.
 */
interface GitHubRowsProps {
  workspace: Workspace
  list: { installations: GitHubInstallation[]; configured: boolean; can_manage: boolean }
  connection: GitHubConnection
  settingSwitch: SettingSwitch
}

/** Rows for GitHub and for each account on which its app is installed. */
export function GitHubRows({ workspace, list, connection, settingSwitch }: GitHubRowsProps) {
  const { t } = useT('settings')
  // The installation whose disconnect awaits confirmation. Undefined means that the dialog is
  // closed.
  const [leaving, setLeaving] = useState<GitHubInstallation>()
  const { installations, configured, can_manage } = list
  // Comes from the workspace settings and not from the installation list, so pausing leaves the
  // installations in place.
  const { enabled } = deriveGitHubSettings(workspace)
  const isConnected = installations.length > 0
  // A missing installation outranks a pause: with none, the label is "not connected" even if
  // `enabled` is false. With two installations and `enabled` false it is "paused". The success
  // tone needs both an installation and `enabled`.
  const status = !isConnected
    ? t(($) => $.integrations.status_not_connected)
    : enabled
      ? t(($) => $.integrations.status_connected)
      : t(($) => $.github.status_paused)
  // The opening text comes first, so it replaces either of the other labels while a connection
  // attempt runs.
  const connectLabel = () => {
    if (connection.connecting) return t(($) => $.github.connect_opening)
    return isConnected ? t(($) => $.github.add_account) : t(($) => $.github.connect_github)
  }
  return (
    <>
      <HostRow
        anchor="github"
        icon={<GithubIcon />}
        title={t(($) => $.page.tabs.github)}
        status={<HostStatus tone={isConnected && enabled ? 'success' : 'muted'} label={status} />}
        description={<GitHubDetail {...{ isConnected, configured, enabled }} canManage={can_manage} />}
      >
        {can_manage && (
          <>
            <Button
              variant="outline"
              size="sm"
              disabled={!configured}
              loading={connection.connecting}
              onClick={connection.connect}
            >
              {connectLabel()}
            </Button>
            {(isConnected || !enabled) && <GitHubMenu enabled={enabled} settingSwitch={settingSwitch} />}
          </>
        )}
      </HostRow>
      {installations.map((installation) => {
        // `connected_by` may be empty; the row then gets no description and `HostRow` leaves out
        // that block.
        const { id, account_login: login, connected_by } = installation
        return (
          <HostRow
            key={id}
            icon={<CornerDownRight />}
            title={t(($) => $.github.connected_to, { login })}
            description={connected_by && t(($) => $.github.connected_by, { name: connected_by })}
          >
            {can_manage && (
              <Button
                variant="ghost"
                size="sm"
                aria-label={t(($) => $.github.disconnect_account, { login })}
                onClick={() => setLeaving(installation)}
              >
                <Unplug />
                {t(($) => $.github.disconnect)}
              </Button>
            )}
          </HostRow>
        )
      })}
      <DisconnectDialog ws={workspace.id} installation={leaving} onClose={() => setLeaving(undefined)} />
    </>
  )
}

interface GitHubDetailProps {
  isConnected: boolean
  configured: boolean
  enabled: boolean
  canManage: boolean
}

/**
 * Explains under the GitHub title what stands in the way of using it. A viewer who can't manage is
 * told to ask an admin, a manager of an unconfigured server sees the variables to set, and a pause
 * notice is added in every case where `enabled` is false.
 */
function GitHubDetail({ isConnected, configured, enabled, canManage }: GitHubDetailProps) {
  const { t } = useT('settings')
  const paused = !enabled && <span>{t(($) => $.github.master_description_off)}</span>
  // There is nothing to explain once an account is connected, or when the connect button is there
  // and can be pressed. `paused` is `false` while GitHub is enabled, which React renders as
  // nothing.
  if (isConnected || (canManage && configured)) return paused
  if (!canManage)
    return (
      <>
        {t(($) => $.github.contact_admin_to_connect)} {paused}
      </>
    )
  // Reached only by a manager with no installation on a server that isn't configured, which is
  // also when the connect button is disabled.
  return (
    <>
      {t(($) => $.github.not_configured)}{' '}
      {APP_VARIABLES.map((name) => (
        <Fragment key={name}>
          <code className="font-mono">{name}</code>{' '}
        </Fragment>
      ))}
      {t(($) => $.github.not_configured_and)} <code className="font-mono">{LAST_APP_VARIABLE}</code> {paused}
    </>
  )
}

/**
 * Holds the single action that flips `github_enabled`. The parent also shows this menu when
 * nothing is connected but GitHub is paused, as there would otherwise be no way here to resume it.
 */
function GitHubMenu({ enabled, settingSwitch }: { enabled: boolean; settingSwitch: SettingSwitch }) {
  const { t } = useT('settings')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<IconButton label={t(($) => $.code.github_actions)} />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem
          disabled={settingSwitch.saving === 'github_enabled'}
          onClick={() => settingSwitch.write('github_enabled', !enabled)}
        >
          {enabled ? <Pause /> : <Play />}
          {enabled ? t(($) => $.github.pause) : t(($) => $.github.resume)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface DisconnectDialogProps {
  ws: string
  installation: GitHubInstallation | undefined
  onClose: () => void
}

/**
 * Stays mounted with the rows and opens whenever `installation` is set, so closing it is up to the
 * parent's state.
 */
function DisconnectDialog({ ws, installation, onClose }: DisconnectDialogProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  return (
    <Confirm
      open={installation !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.github.disconnect_confirm_title)}
      description={t(($) => $.github.disconnect_confirm_description, { login: installation?.account_login ?? '' })}
      cancelLabel={t(($) => $.github.disconnect_confirm_cancel)}
      confirmLabel={t(($) => $.github.disconnect_confirm_action)}
      busyLabel={t(($) => $.github.disconnecting)}
      destructive
      failure={t(($) => $.github.toast_disconnect_failed)}
      onConfirm={async () => {
        // Narrows the type for the call below; without an installation there is nothing to delete.
        if (!installation) return
        // Awaited before the refresh and the toast. If the deletion rejects, both are skipped and
        // the error passes to `Confirm`, which holds the failure text.
        await api.deleteGitHubInstallation(ws, installation.id)
        refresh(cache, codeHostKeys.github(ws))
        toast.success(t(($) => $.github.toast_disconnected))
      }}
    />
  )
}
