/*
 * Shows the tool servers of the current workspace and lets admins add, rename, reconfigure and
 * delete them. `McpTab` works out the workspace and the role, and `ServerLibrary` loads the list
 * and holds the state of the dialogs and of the inline rename. One dialog serves both adding and
 * replacing: the server chosen when it opens decides which request `useSaveServer` sends. Opening
 * that dialog or asking to delete first cancels a rename, so a draft is not left behind in a row.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import type { WorkspaceMcpServer } from '@quorvel/core/api/endpoints/tool-servers.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { type JsonObject, type ManagedMcpServer, mcpTransport } from '@quorvel/core/tool-servers/server-document.ts'
import {
  useCreateWorkspaceMcpServer,
  useDeleteWorkspaceMcpServer,
  useUpdateWorkspaceMcpServer,
  workspaceMcpServersOptions,
} from '@quorvel/core/tool-servers/tool-server-data.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus, Server } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../../settings/blocks/settings-load-failure.tsx'
import { SettingsReadOnlyNotice } from '../../settings/blocks/settings-read-only-notice.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { SettingsTab } from '../../settings/blocks/settings-tab.tsx'
import { McpServerDialog } from '../mcp-server-dialog.tsx'
import { McpServerRow } from '../mcp-server-row.tsx'
import { ToolSourcesOverview } from './tool-sources-overview.tsx'
import { useServerRename } from '../use-server-rename.ts'

/** The workspace's library of tool servers. Agents only get those that are assigned on their own page. */
export function McpTab() {
  const { t } = useT('settings')
  const ws = useCurrentWorkspace()?.id ?? ''
  const { role } = useCurrentMember(ws)
  const canManage = isAdminRole(role)
  // The read-only notice also requires a role, so it does not show while the role is missing. The
  // key on the library remounts it when the workspace changes, which drops open dialogs and drafts
  // that belong to the previous one.
  return (
    <SettingsTab title={t(($) => $.page.tabs.mcp)} description={t(($) => $.mcp.description)} scope="workspace">
      {role && !canManage && <SettingsReadOnlyNotice wsId={ws} />}
      <ToolSourcesOverview />
      <ServerLibrary key={ws} ws={ws} canManage={canManage} />
    </SettingsTab>
  )
}

/**
 * Stands in for the list until there is data, so names and rows can be derived without a check.
 * The spinner and the empty text test `data` itself, because an empty `servers` does not tell
 * loading from an empty library.
 */
const NO_SERVERS: WorkspaceMcpServer[] = []

function ServerLibrary({ ws, canManage }: { ws: string; canManage: boolean }) {
  const { t } = useT('settings')
  const { data, error, refetch } = useQuery(workspaceMcpServersOptions(ws))
  const servers = data ?? NO_SERVERS
  // Used for the duplicate check of both the inline rename and the dialog.
  const names = new Set(servers.map(({ name }) => name))
  const update = useUpdateWorkspaceMcpServer(ws)
  const rename = useServerRename<WorkspaceMcpServer>({
    names,
    idOf: ({ id }) => id,
    texts: {
      errors: {
        dialog_name_required: t(($) => $.mcp.rename_required),
        dialog_name_invalid: t(($) => $.mcp.rename_invalid),
        dialog_name_duplicate: t(($) => $.mcp.rename_duplicate),
      },
      renamed: t(($) => $.mcp.renamed_toast),
      failed: t(($) => $.mcp.rename_failed_toast),
    },
    // Sends the name alone, so the request carries no configuration.
    save: ({ id }, name) => update({ serverId: id, name }),
  })
  const [isDialogOpen, setDialogOpen] = useState(false)
  // Null means that the dialog adds a server. Closing the dialog leaves this value as it is, and
  // the next `openDialog` sets it again.
  const [replaced, setReplaced] = useState<WorkspaceMcpServer | null>(null)
  // The server awaiting confirmation. The delete dialog is open exactly while this is set.
  const [deleting, setDeleting] = useState<WorkspaceMcpServer>()
  const saveServer = useSaveServer(ws, replaced)
  // `cancel` does nothing while a rename is being saved. The add button is disabled during that
  // time, and the rows receive the same flag as `actionsDisabled`.
  const openDialog = (server: WorkspaceMcpServer | null) => {
    rename.cancel()
    setReplaced(server)
    setDialogOpen(true)
  }
  const labels = {
    rename: t(($) => $.mcp.rename_action),
    renameAria: t(($) => $.mcp.rename_server),
    renameSave: t(($) => $.mcp.rename_save),
    renameCancel: t(($) => $.mcp.rename_cancel),
    configure: t(($) => $.mcp.replace_config),
    configureAria: t(($) => $.mcp.replace_config),
    remove: t(($) => $.mcp.remove_action),
    removeAria: t(($) => $.mcp.remove_server),
  }
  // An absent count gives no text, while zero says that no agent uses the server. A count of 2
  // gives "2 agents".
  const usageOf = ({ agent_count: count }: WorkspaceMcpServer) => {
    if (count === undefined) return undefined
    return count > 0 ? t(($) => $.mcp_usage.agent_count, { count }) : t(($) => $.mcp_usage.none)
  }
  // The load failure replaces the list only if there is no data. When a later refetch fails, the
  // servers already loaded stay visible.
  return (
    <SettingsSection
      title={t(($) => $.mcp.servers_title)}
      description={t(($) => $.mcp.write_only_note)}
      action={
        canManage && (
          <Button variant="outline" size="sm" disabled={rename.isRunning} onClick={() => openDialog(null)}>
            <Plus />
            {t(($) => $.mcp.add_server)}
          </Button>
        )
      }
    >
      {!data && error ? (
        <SettingsLoadFailure text={t(($) => $.mcp.load_failed)} onRetry={() => void refetch()} />
      ) : (
        <SettingsCard>
          {!data && (
            <div className="flex min-h-14 items-center justify-center">
              <Spinner />
            </div>
          )}
          {data?.length === 0 && (
            <p className="flex min-h-14 items-center gap-3 px-3.5 text-muted-foreground">
              <Server size={16} aria-hidden />
              {t(($) => $.mcp.empty_title)}
            </p>
          )}
          {servers.map((server) => (
            <McpServerRow
              key={server.id}
              name={server.name}
              transport={server.transport}
              meta={usageOf(server)}
              status={server.enabled === false && <Badge variant="secondary">{t(($) => $.mcp.disabled_badge)}</Badge>}
              canManage={canManage}
              actionsDisabled={rename.isRunning}
              rename={rename.stateOf(server)}
              labels={labels}
              onRenameStart={() => rename.begin(server)}
              onConfigure={() => openDialog(server)}
              onRemove={() => {
                rename.cancel()
                setDeleting(server)
              }}
            />
          ))}
        </SettingsCard>
      )}
      <McpServerDialog
        open={isDialogOpen}
        onOpenChange={setDialogOpen}
        server={replaced && withoutConfig(replaced)}
        existingNames={names}
        replacementMode={replaced !== null}
        hideNameWhenEditing
        onSave={saveServer}
      />
      <DeleteDialog ws={ws} server={deleting} onClose={() => setDeleting(undefined)} />
    </SettingsSection>
  )
}

/** The server never returns stored configurations, since they can contain secrets. */
const withoutConfig = ({ name, transport }: WorkspaceMcpServer): ManagedMcpServer => ({
  name,
  transport: mcpTransport({ type: transport }),
  config: {},
  container: 'mcpServers',
  enabled: true,
})

/**
 * Returns the save handler of the dialog. With a replaced server it updates the configuration by
 * id and ignores `name`, and otherwise it creates a server from both arguments.
 */
function useSaveServer(ws: string, replaced: WorkspaceMcpServer | null) {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  const create = useCreateWorkspaceMcpServer(ws)
  const update = useUpdateWorkspaceMcpServer(ws)
  return async (name: string, config: JsonObject) => {
    try {
      await (replaced ? update({ serverId: replaced.id, config }) : create({ name, config }))
    } catch (error) {
      showFailure(
        error,
        t(($) => $.mcp.save_failed_toast),
      )
      // Thrown again so that the dialog learns of the failure and can keep the typed values for
      // another try. It also skips the success toast below.
      throw error
    }
    toast.success(replaced ? t(($) => $.mcp.updated_toast) : t(($) => $.mcp.added_toast))
  }
}

interface DeleteDialogProps {
  ws: string
  /**
   * Undefined keeps the dialog closed.
   */
  server: WorkspaceMcpServer | undefined
  onClose: () => void
}

/**
 * Asks for confirmation before deleting. Any change of the open state reported by `Confirm` calls
 * `onClose`, which clears the server in the parent and so closes the dialog.
 */
function DeleteDialog({ ws, server, onClose }: DeleteDialogProps) {
  const { t } = useT('settings')
  // The promise version is needed because `onConfirm` waits for the result. A failed request
  // rejects, which skips the success toast and passes the error on to `Confirm`.
  const { mutateAsync: remove } = useDeleteWorkspaceMcpServer(ws)
  return (
    <Confirm
      open={server !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.mcp.delete_title)}
      description={t(($) => $.mcp.delete_description, { name: server?.name ?? '' })}
      cancelLabel={t(($) => $.mcp.cancel)}
      confirmLabel={t(($) => $.mcp.delete_confirm)}
      destructive
      failure={t(($) => $.mcp.remove_failed_toast)}
      onConfirm={async () => {
        // The dialog is only open with a server, but the type allows undefined, so this check is
        // needed before reading the id.
        if (!server) return
        await remove(server.id)
        toast.success(t(($) => $.mcp.removed_toast))
      }}
    />
  )
}
