import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Plus } from 'lucide-react'
import { toast } from 'sonner'
import { AgentPicker } from './agent-picker.tsx'

interface NewChatButtonProps {
  agents: readonly Agent[]
  userId: string | undefined
  /** Starts a chat with the agent. Called with undefined if there is no agent. */
  onStart: (agent: Agent | undefined) => void
  side?: 'top' | 'bottom'
}

/** A button that starts a chat. If there are several agents, the user first selects one. */
export function NewChatButton({ agents, userId, onStart, side = 'bottom' }: NewChatButtonProps) {
  const { t } = useT('chat')
  const label = t(($) => $.window.new_chat_tooltip)
  if (agents.length > 1)
    return (
      <AgentPicker
        agents={agents}
        userId={userId}
        onSelect={onStart}
        side={side}
        tooltip={label}
        triggerRender={<Button variant="ghost" size="icon-sm" aria-label={label} />}
        trigger={<Plus size={16} />}
      />
    )
  const [agent] = agents
  return (
    <IconButton
      label={label}
      tooltipSide={side}
      onClick={() => {
        if (agent && !isAgentRuntimeBound(agent)) toast.error(t(($) => $.input.runtime_required_toast))
        else onStart(agent)
      }}
    >
      <Plus size={16} />
    </IconButton>
  )
}
