import { api } from '@quorvel/core/api/client.ts'
import type { VCSConnection, VCSWebhook } from '@quorvel/core/api/endpoints/source-control.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { codeHostKeys, useRotateVCSWebhook, vcsConnectionsOptions } from '@quorvel/core/source-control/code-hosts.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Ellipsis, FolderGit2, GitBranch, RefreshCw, Unplug } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../modals/confirm.tsx'
import { codeHostLabel } from './code-host-providers.ts'
import { ConnectHostDialog } from './connect-host-dialog.tsx'
import { HostRow } from './host-row.tsx'
import { HostStatus } from './host-status.tsx'
import { WebhookDialog } from './webhook-dialog.tsx'

/** Lists the self-hosted code hosts, with a button to connect another. */
export function VCSConnectionRows() {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { data, error, refetch } = useQuery(vcsConnectionsOptions(ws))
  const [isConnecting, setConnecting] = useState(false)
  const [webhook, setWebhook] = useState<VCSWebhook>()
  const [asked, setAsked] = useState<{ kind: 'rotate' | 'disconnect'; connection: VCSConnection }>()
  if (!data)
    return (
      error && (
        <HostRow anchor="vcs" icon={<FolderGit2 />} title={t(($) => $.vcs.load_failed)}>
          <Button variant="outline" size="sm" onClick={() => void refetch()}>
            {t(($) => $.layout.retry)}
          </Button>
        </HostRow>
      )
    )
  const { connections, configured, can_manage } = data
  const isEmpty = connections.length === 0
  const description = () => {
    if (!can_manage) return t(($) => $.vcs.contact_admin)
    if (configured) return t(($) => $.vcs.hosts_hint)
    return (
      <>
        {t(($) => $.vcs.not_configured)} <code className="font-mono">QUORVEL_VCS_SECRET_KEY</code>
      </>
    )
  }
  return (
    <>
      {connections.map((connection) => (
        <HostRow
          key={connection.id}
          icon={<GitBranch />}
          title={`${codeHostLabel(connection.provider)} · ${connection.instance_url}`}
          status={<HostStatus tone="success" label={t(($) => $.integrations.status_connected)} />}
          description={t(($) => $.vcs.connected_as, { login: connection.account_login })}
        >
          {can_manage && (
            <DropdownMenu>
              <DropdownMenuTrigger
                render={<IconButton label={t(($) => $.vcs.connection_actions, { url: connection.instance_url })} />}
              >
                <Ellipsis />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <DropdownMenuItem onClick={() => setAsked({ kind: 'rotate', connection })}>
                  <RefreshCw />
                  {t(($) => $.vcs.regenerate_webhook)}
                </DropdownMenuItem>
                <DropdownMenuSeparator />
                <DropdownMenuItem variant="destructive" onClick={() => setAsked({ kind: 'disconnect', connection })}>
                  <Unplug />
                  {t(($) => $.vcs.disconnect)}
                </DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          )}
        </HostRow>
      ))}
      {(can_manage || isEmpty) && (
        <HostRow
          anchor="vcs"
          icon={<FolderGit2 />}
          title={t(($) => $.vcs.section_title)}
          status={isEmpty && <HostStatus tone="muted" label={t(($) => $.integrations.status_not_connected)} />}
          description={description()}
        >
          {can_manage && (
            <Button variant="outline" size="sm" disabled={!configured} onClick={() => setConnecting(true)}>
              {isEmpty ? t(($) => $.vcs.connect) : t(($) => $.vcs.connect_another)}
            </Button>
          )}
        </HostRow>
      )}
      <ConnectHostDialog ws={ws} open={isConnecting} onOpenChange={setConnecting} onConnected={setWebhook} />
      <WebhookDialog webhook={webhook} onClose={() => setWebhook(undefined)} />
      <RotateDialog
        ws={ws}
        connection={asked?.kind === 'rotate' ? asked.connection : undefined}
        onClose={() => setAsked(undefined)}
        onRotated={setWebhook}
      />
      <DisconnectDialog
        ws={ws}
        connection={asked?.kind === 'disconnect' ? asked.connection : undefined}
        onClose={() => setAsked(undefined)}
      />
    </>
  )
}

interface ConnectionDialogProps {
  ws: string
  /** The connection to remove. The dialog is open while this is set. */
  connection: VCSConnection | undefined
  onClose: () => void
}

function RotateDialog({
  ws,
  connection,
  onClose,
  onRotated,
}: ConnectionDialogProps & { onRotated: (webhook: VCSWebhook) => void }) {
  const { t } = useT('settings')
  const rotateWebhook = useRotateVCSWebhook(ws)
  return (
    <Confirm
      open={connection !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.vcs.rotate_confirm_title)}
      description={t(($) => $.vcs.rotate_confirm_description)}
      cancelLabel={t(($) => $.vcs.rotate_confirm_cancel)}
      confirmLabel={t(($) => $.vcs.rotate_confirm_action)}
      busyLabel={t(($) => $.vcs.rotating)}
      failure={t(($) => $.vcs.toast_rotate_failed)}
      onConfirm={async () => {
        if (!connection) return
        const webhook = await rotateWebhook(connection.id)
        onClose()
        onRotated(webhook)
      }}
    />
  )
}

function DisconnectDialog({ ws, connection, onClose }: ConnectionDialogProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  return (
    <Confirm
      open={connection !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.vcs.disconnect_confirm_title)}
      description={t(($) => $.vcs.disconnect_confirm_description)}
      cancelLabel={t(($) => $.vcs.disconnect_confirm_cancel)}
      confirmLabel={t(($) => $.vcs.disconnect_confirm_action)}
      busyLabel={t(($) => $.vcs.disconnecting)}
      destructive
      failure={t(($) => $.vcs.toast_disconnect_failed)}
      onConfirm={async () => {
        if (!connection) return
        await api.deleteVCSConnection(ws, connection.id)
        await refreshAndWait(cache, [codeHostKeys.vcs(ws)])
        toast.success(t(($) => $.vcs.toast_disconnected))
      }}
    />
  )
}
