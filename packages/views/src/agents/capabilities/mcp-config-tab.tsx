import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { listManagedMcpServers } from '@quorvel/core/tool-servers/server-document.ts'
import { agentMcpServersOptions } from '@quorvel/core/tool-servers/tool-server-data.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { RuntimeCapabilitiesSection } from './runtime-capabilities-section.tsx'
import { OwnServers } from './own-servers.tsx'
import { ServerLine } from './server-line.tsx'
import { WorkspaceServers } from './workspace-servers.tsx'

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
