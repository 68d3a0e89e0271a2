import type { ReactNode } from 'react'
import { ActorAvatarHoverCardShell } from '../../actors/actor-avatar-hover-card-shell.tsx'
import { AgentLivePeekCard } from './agent-live-peek-card.tsx'
import { AgentProfileCard } from './agent-profile-card.tsx'

export interface AgentAvatarHoverCardProps {
  agentId: string
  /** "profile" describes the agent, "live" shows what it is working on. */
  variant?: 'profile' | 'live'
  children: ReactNode
}

export const AgentAvatarHoverCard = ({ agentId, variant, children }: AgentAvatarHoverCardProps) => (
  <ActorAvatarHoverCardShell
    content={variant === 'live' ? <AgentLivePeekCard agentId={agentId} /> : <AgentProfileCard agentId={agentId} />}
  >
    {children}
  </ActorAvatarHoverCardShell>
)
