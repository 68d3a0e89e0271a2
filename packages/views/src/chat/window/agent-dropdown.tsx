/*
 * Shows a chat's current agent as a button with avatar, name and arrow, which opens a picker above
 * it. The component holds no state: the parent supplies the agents and the active one, and learns
 * of a selection through `onSelect`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { ChevronDown } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { AgentPicker } from '../agent-picker/agent-picker.tsx'

interface AgentDropdownProps {
  agents: readonly Agent[]
  activeAgent: Agent | undefined
  userId: string | undefined
  onSelect: (agent: Agent) => void
}

/** Shows the name of the chat's agent. Selecting another agent starts a new chat. */
export function AgentDropdown({ agents, activeAgent, userId, onSelect }: AgentDropdownProps) {
  const { t } = useT('chat')
  // Without an active agent there is no picker at all, even if `agents` has entries. The code
  // below relies on this return when it reads the agent's id and name.
  if (!activeAgent)
    return <span className="px-1.5 text-label text-muted-foreground">{t(($) => $.window.no_agents)}</span>
  // `triggerRender` supplies the button element and `trigger` its content.
  return (
    <AgentPicker
      agents={agents}
      userId={userId}
      currentAgentId={activeAgent.id}
      onSelect={onSelect}
      side="top"
      align="start"
      triggerRender={
        <button
          type="button"
          className="flex h-7 min-w-0 flex-none items-center gap-1.5 rounded-button-sm px-1.5 text-label text-muted-foreground hover:bg-accent hover:text-foreground data-popup-open:bg-accent"
        />
      }
      trigger={
        <>
          <ActorAvatar
            actorType="agent"
            actorId={activeAgent.id}
            size="sm"
            showStatusDot
            enableHoverCard
            profileLink={false}
          />
          <span className="max-w-28 truncate">{activeAgent.name}</span>
          <ChevronDown size={14} aria-hidden className="flex-none" />
        </>
      }
    />
  )
}
