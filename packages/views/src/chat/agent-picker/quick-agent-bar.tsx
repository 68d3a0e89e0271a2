import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { chatPinnedAgentsOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'

interface QuickAgentBarProps {
  agents: readonly Agent[]
  onStart: (agent: Agent) => void
}

/** The pinned agents. Pressing one starts a chat with it. */
export function QuickAgentBar({ agents, onStart }: QuickAgentBarProps) {
  const { t } = useT('chat')
  const { data: pins = [] } = useQuery(chatPinnedAgentsOptions(useWorkspaceId()))
  const pinned = pins
    .toSorted((a, b) => a.position - b.position)
    .flatMap(({ agent_id }) => agents.find(({ id }) => id === agent_id) ?? [])
  if (pinned.length === 0) return null
  return (
    <div role="group" aria-label={t(($) => $.page.pinned_agents)} className="flex flex-none flex-wrap gap-1 px-4 pb-2">
      {pinned.map((agent) => (
        <IconButton
          key={agent.id}
          size="icon"
          label={t(($) => $.empty_state.chat_with_named, { name: agent.name })}
          tooltipSide="bottom"
          disabled={!isAgentRuntimeBound(agent)}
          disabledReason={t(($) => $.window.agent_needs_runtime_hint)}
          onClick={() => onStart(agent)}
        >
          <ActorAvatar actorType="agent" actorId={agent.id} size="md" showStatusDot profileLink={false} />
        </IconButton>
      ))}
    </div>
  )
}
