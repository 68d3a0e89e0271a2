import { mergeEdit } from '@quorvel/core/drafts/merge-edit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import {
  listManagedMcpServers,
  mcpTransportLabel,
  removeManagedMcpServer,
  upsertManagedMcpServer,
  type JsonObject,
  type ManagedMcpServer,
} from '@quorvel/core/tool-servers/server-document.ts'
import {
  agentMcpServersOptions,
  useAddAgentMcpServer,
  useRemoveAgentMcpServer,
  useSetAgentMcpServerEnabled,
  workspaceMcpServersOptions,
} from '@quorvel/core/tool-servers/tool-server-data.ts'
import type { WorkspaceMcpServer } from '@quorvel/core/api/endpoints/tool-servers.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useQuery } from '@tanstack/react-query'
import { Lock, Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { McpServerDialog } from '../../tool-servers/mcp-server-dialog.tsx'
import { McpRemoveButton, McpServerRow, McpTransportIcon } from '../../tool-servers/mcp-server-row.tsx'
import { useServerRename } from '../../tool-servers/use-server-rename.ts'
import { CapabilitySection, RuntimeNotice } from './capability-section.tsx'
import { RuntimeCapabilitiesSection } from './runtime-capabilities-section.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

interface McpConfigTabProps {
  agent: Agent
  runtime: AgentRuntime | undefined
  currentUserId: string | null
  canEdit?: boolean
  onSave: (changes: Partial<Agent>) => Promise<unknown>
  onDirtyChange?: (dirty: boolean) => void
}

/**
 * Edits the tool servers of an agent: its own, those of the workspace, and those on its runtime's machine. Each change
 * is saved immediately.
 */
export function McpConfigTab({
  agent,
  runtime,
  currentUserId,
  canEdit = true,
  onSave,
  onDirtyChange,
}: McpConfigTabProps) {
  const tellClean = useEffectEvent(() => onDirtyChange?.(false))
  useEffect(() => tellClean(), [])
  const assigned = useQuery(agentMcpServersOptions(agent.id))
  const own = listManagedMcpServers(agent.mcp_config)
  const ownNames = new Set(own.map(({ name }) => name))
  const activeNames = assigned.data?.filter(({ enabled }) => enabled !== false).map(({ name }) => name) ?? []
  return (
    <>
      <OwnServers agent={agent} servers={own} names={ownNames} canEdit={canEdit} onSave={onSave} />
      <WorkspaceServers agent={agent} assigned={assigned} ownNames={ownNames} canEdit={canEdit} />
      <RuntimeServers
        runtime={runtime}
        currentUserId={currentUserId}
        effectiveNames={new Set([...ownNames, ...activeNames])}
      />
    </>
  )
}

interface OwnServersProps {
  agent: Agent
  servers: readonly ManagedMcpServer[]
  names: ReadonlySet<string>
  canEdit: boolean
  onSave: (changes: Partial<Agent>) => Promise<unknown>
}

function OwnServers({ agent, servers, names, canEdit, onSave }: OwnServersProps) {
  const { t } = useT('agents')
  const showFailure = useFailureToast()
  const [isDialogOpen, setDialogOpen] = useState(false)
  const [edited, setEdited] = useState<ManagedMcpServer | null>(null)
  const isRedacted = agent.mcp_config_redacted === true
  const [deleting, setDeleting] = useState<ManagedMcpServer | null>(null)

  const renameFailed = t(($) => $.tab_body.mcp_config.rename_failed_toast)
  const rename = useServerRename<ManagedMcpServer>({
    names,
    idOf: ({ container, name }) => `${container} ${name}`,
    texts: {
      errors: {
        dialog_name_required: t(($) => $.tab_body.mcp_config.dialog_name_required),
        dialog_name_invalid: t(($) => $.tab_body.mcp_config.dialog_name_invalid),
        dialog_name_duplicate: t(($) => $.tab_body.mcp_config.dialog_name_duplicate),
      },
      renamed: t(($) => $.tab_body.mcp_config.renamed_toast),
      failed: renameFailed,
    },
    async save({ container, name: oldName }, name) {
      // Somebody else may have removed the server since the user started to rename it.
      const current = servers.find((held) => held.container === container && held.name === oldName)
      if (!current) throw new Error(renameFailed)
      await onSave({ mcp_config: upsertManagedMcpServer(agent.mcp_config, current, name, current.config) })
    },
  })
  const openDialog = (server: ManagedMcpServer | null) => {
    rename.cancel()
    setEdited(server)
    setDialogOpen(true)
  }
  const handleSaveServer = async (name: string, entry: JsonObject) => {
    const current = servers.find((held) => held.container === edited?.container && held.name === edited.name)
    const merged = edited && current ? mergeEdit(edited.config, entry, current.config) : entry
    try {
      await onSave({ mcp_config: upsertManagedMcpServer(agent.mcp_config, edited, name, merged) })
    } catch (error) {
      showFailure(
        error,
        t(($) => $.tab_body.mcp_config.save_failed_toast),
      )
      throw error
    }
    toast.success(edited ? t(($) => $.tab_body.mcp_config.updated_toast) : t(($) => $.tab_body.mcp_config.added_toast))
  }

  const labels = {
    rename: t(($) => $.tab_body.mcp_config.rename_action),
    renameAria: t(($) => $.tab_body.mcp_config.rename_server),
    renameSave: t(($) => $.tab_body.mcp_config.rename_save),
    renameCancel: t(($) => $.tab_body.mcp_config.rename_cancel),
    configure: t(($) => $.tab_body.mcp_config.edit_config),
    configureAria: t(($) => $.tab_body.mcp_config.edit_config),
    remove: t(($) => $.tab_body.mcp_config.delete_action_short),
    removeAria: t(($) => $.tab_body.mcp_config.delete_aria),
  }
  return (
    <CapabilitySection
      title={t(($) => $.tab_body.mcp_config.managed_title)}
      action={
        !isRedacted &&
        canEdit && (
          <Button variant="outline" size="sm" disabled={rename.isRunning} onClick={() => openDialog(null)}>
            <Plus />
            {t(($) => $.tab_body.mcp_config.add_action)}
          </Button>
        )
      }
    >
      {isRedacted ? (
        <ObjectSectionEmpty
          icon={Lock}
          title={t(($) => $.tab_body.mcp_config.redacted_title)}
          description={t(($) => $.tab_body.mcp_config.redacted_hint)}
        />
      ) : servers.length === 0 ? (
        <RuntimeNotice text={t(($) => $.tab_body.mcp_config.managed_empty)} />
      ) : (
        <ObjectSectionCard>
          {servers.map((server) => (
            <McpServerRow
              key={`${server.container} ${server.name}`}
              name={server.name}
              transport={server.transport}
              status={
                !server.enabled && (
                  <Badge variant="secondary">{t(($) => $.tab_body.mcp_config.agent_disabled_badge)}</Badge>
                )
              }
              canManage={canEdit}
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
        </ObjectSectionCard>
      )}
      {!isRedacted && (
        <McpServerDialog
          open={isDialogOpen}
          onOpenChange={setDialogOpen}
          server={edited}
          existingNames={names}
          hideNameWhenEditing
          onSave={handleSaveServer}
        />
      )}
      <Confirm
        open={deleting !== null}
        onOpenChange={() => setDeleting(null)}
        title={t(($) => $.tab_body.mcp_config.delete_dialog_title)}
        description={t(($) => $.tab_body.mcp_config.delete_dialog_description, { name: deleting?.name ?? '' })}
        cancelLabel={t(($) => $.tab_body.mcp_config.dialog_cancel)}
        confirmLabel={t(($) => $.tab_body.mcp_config.delete_action)}
        destructive
        failure={t(($) => $.tab_body.mcp_config.delete_failed_toast)}
        onConfirm={async () => {
          if (!deleting) return
          await onSave({ mcp_config: removeManagedMcpServer(agent.mcp_config, deleting) })
          toast.success(t(($) => $.tab_body.mcp_config.deleted_toast))
        }}
      />
    </CapabilitySection>
  )
}

interface Assigned {
  data: WorkspaceMcpServer[] | undefined
  isLoading: boolean
  error: Error | null
  refetch: () => Promise<unknown>
}

interface WorkspaceServersProps {
  agent: Agent
  assigned: Assigned
  ownNames: ReadonlySet<string>
  canEdit: boolean
}

function WorkspaceServers({ agent, assigned, ownNames, canEdit }: WorkspaceServersProps) {
  const { t } = useT('agents')
  const report = useReportedChange()
  const library = useQuery(workspaceMcpServersOptions(agent.workspace_id))
  const { mutateAsync: add, isPending: isAdding } = useAddAgentMcpServer(agent.id)
  const { mutateAsync: setEnabled, isPending: isSwitching } = useSetAgentMcpServerEnabled(agent.id)
  const { mutateAsync: remove, isPending: isRemoving } = useRemoveAgentMcpServer(agent.id)
  const servers = assigned.data ?? []
  const available = library.data?.filter(({ id }) => !servers.some((server) => server.id === id)) ?? []
  const run = async (change: () => Promise<unknown>, doneText?: string) => {
    const isDone = await report(
      change,
      t(($) => $.tab_body.mcp_config.workspace_action_failed),
    )
    if (isDone && doneText) toast.success(doneText)
  }
  return (
    <CapabilitySection
      title={t(($) => $.tab_body.mcp_config.workspace_title)}
      action={
        canEdit &&
        assigned.data !== undefined &&
        available.length > 0 && (
          <McpWorkspaceServerPicker
            servers={available}
            disabled={isAdding}
            onSelect={(id) =>
              void run(
                () => add(id),
                t(($) => $.tab_body.mcp_config.workspace_added_toast),
              )
            }
          />
        )
      }
    >
      {assigned.isLoading ? (
        <RuntimeNotice loading text={t(($) => $.tab_body.mcp_config.workspace_loading)} />
      ) : assigned.data === undefined || (assigned.error && servers.length === 0) ? (
        <RuntimeNotice
          text={t(($) => $.tab_body.mcp_config.workspace_load_failed)}
          action={
            <Button variant="outline" size="sm" onClick={() => void assigned.refetch()}>
              {t(($) => $.tab_body.mcp_config.retry)}
            </Button>
          }
        />
      ) : servers.length === 0 ? (
        <RuntimeNotice
          text={
            library.data?.length === 0
              ? t(($) => $.tab_body.mcp_config.workspace_library_empty)
              : t(($) => $.tab_body.mcp_config.workspace_none_assigned)
          }
        />
      ) : (
        <ObjectSectionCard>
          {servers.map((server) => (
            <McpWorkspaceServerRow
              key={server.id}
              server={server}
              overridden={ownNames.has(server.name)}
              canEdit={canEdit}
              busy={isSwitching || isRemoving}
              onToggle={(enabled) => void run(() => setEnabled({ serverId: server.id, enabled }))}
              onRemove={() =>
                void run(
                  () => remove(server.id),
                  t(($) => $.tab_body.mcp_config.workspace_removed_toast),
                )
              }
            />
          ))}
        </ObjectSectionCard>
      )}
    </CapabilitySection>
  )
}

interface McpWorkspaceServerPickerProps {
  servers: readonly WorkspaceMcpServer[]
  disabled: boolean
  onSelect: (serverId: string) => void
}

function McpWorkspaceServerPicker({ servers, disabled, onSelect }: McpWorkspaceServerPickerProps) {
  const { t } = useT('agents')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" size="sm" disabled={disabled} />}>
        <Plus />
        {t(($) => $.tab_body.mcp_config.workspace_add_action)}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="max-h-72 max-w-80 overflow-y-auto">
        {servers.map(({ id, name, transport }) => (
          <DropdownMenuItem key={id} onClick={() => onSelect(id)}>
            <span className="min-w-0 flex-1 truncate">{name}</span>
            <span className="flex-none text-caption text-muted-foreground">{mcpTransportLabel(transport)}</span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface McpWorkspaceServerRowProps {
  server: WorkspaceMcpServer
  /** True if the agent has its own server with the same name, which replaces this one. */
  overridden: boolean
  canEdit: boolean
  busy: boolean
  onToggle: (enabled: boolean) => void
  onRemove: () => void
}

function McpWorkspaceServerRow({ server, overridden, canEdit, busy, onToggle, onRemove }: McpWorkspaceServerRowProps) {
  const { t } = useT('agents')
  const { name, transport, enabled = true } = server
  return (
    <ServerLine
      name={name}
      transport={transport}
      badges={
        <>
          {overridden && <Badge variant="outline">{t(($) => $.tab_body.mcp_config.workspace_overridden_badge)}</Badge>}
          {!canEdit && !enabled && (
            <Badge variant="secondary">{t(($) => $.tab_body.mcp_config.workspace_disabled_badge)}</Badge>
          )}
        </>
      }
    >
      {canEdit && (
        <>
          <Switch
            aria-label={t(($) => $.tab_body.mcp_config.workspace_toggle_aria, { name })}
            checked={enabled}
            disabled={busy}
            onCheckedChange={onToggle}
          />
          <span aria-hidden className="h-4 w-px flex-none bg-border" />
          <McpRemoveButton
            ariaLabel={t(($) => $.tab_body.mcp_config.workspace_remove_aria, { name })}
            tooltipLabel={t(($) => $.tab_body.mcp_config.workspace_remove_action)}
            disabled={busy}
            onClick={onRemove}
          />
        </>
      )}
    </ServerLine>
  )
}

interface ServerLineProps {
  name: string
  transport: string
  badges: ReactNode
  /** Where the server comes from. Shown in a third line. */
  source?: string | undefined
  /** Controls at the end of the row. */
  children?: ReactNode
}

const ServerLine = ({ name, transport, badges, source, children }: ServerLineProps) => (
  <div className="flex min-h-14 items-center gap-3 py-2 pr-2 pl-3.5">
    <McpTransportIcon transport={transport} />
    <div className="min-w-0 flex-1">
      <div className="flex min-w-0 items-center gap-2">
        <span className="truncate font-medium">{name}</span>
        {badges}
      </div>
      <div className="text-caption text-muted-foreground">{mcpTransportLabel(transport)}</div>
      {source && <div className="truncate font-mono text-caption text-faint-foreground">{source}</div>}
    </div>
    {children}
  </div>
)

interface RuntimeServersProps {
  runtime: AgentRuntime | undefined
  currentUserId: string | null
  /** The names of the servers that the agent already uses. They replace servers of the runtime with the same name. */
  effectiveNames: ReadonlySet<string>
}

function RuntimeServers({ runtime, currentUserId, effectiveNames }: RuntimeServersProps) {
  const { t } = useT('agents')
  return (
    <RuntimeCapabilitiesSection
      runtime={runtime}
      currentUserId={currentUserId}
      title={
        runtime
          ? t(($) => $.tab_body.mcp_config.runtime_title_named, { runtime: runtimeDisplayLabel(runtime) })
          : t(($) => $.tab_body.mcp_config.runtime_title)
      }
      refreshLabel={t(($) => $.tab_body.mcp_config.refresh_action)}
      noticeText={(notice) => t(($) => $.tab_body.mcp_config[notice])}
      itemsOf={({ mcpSupported, mcpServers }) => mcpSupported && mcpServers}
    >
      {({ name, transport, enabled, source }, at) => (
        <ServerLine
          key={at}
          name={name}
          transport={transport || 'unknown'}
          source={source}
          badges={
            effectiveNames.has(name) ? (
              <Badge variant="outline">{t(($) => $.tab_body.mcp_config.runtime_overridden_badge)}</Badge>
            ) : (
              enabled !== true && (
                <Badge variant="outline">{t(($) => $.tab_body.mcp_config.runtime_disabled_badge)}</Badge>
              )
            )
          }
        />
      )}
    </RuntimeCapabilitiesSection>
  )
}
