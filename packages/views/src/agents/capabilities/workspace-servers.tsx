import { useT } from '@quorvel/core/lib/use-t.ts'
import { mcpTransportLabel } from '@quorvel/core/tool-servers/server-document.ts'
import {
  useAddAgentMcpServer,
  useRemoveAgentMcpServer,
  useSetAgentMcpServerEnabled,
  workspaceMcpServersOptions,
} from '@quorvel/core/tool-servers/tool-server-data.ts'
import type { WorkspaceMcpServer } from '@quorvel/core/api/endpoints/tool-servers.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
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
import { Plus } from 'lucide-react'
import { toast } from 'sonner'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { McpRemoveButton } from '../../tool-servers/mcp-server-row.tsx'
import { CapabilitySection, RuntimeNotice } from './capability-section.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { ServerLine } from './server-line.tsx'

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

/** Adds the workspace's tool servers to an agent, and switches them on and off. */
export function WorkspaceServers({ agent, assigned, ownNames, canEdit }: WorkspaceServersProps) {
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
