import type { ReactNode } from 'react'
import { ActorAvatarHoverCardShell } from '../../actors/actor-avatar-hover-card-shell.tsx'
import { SquadProfileCard } from './squad-profile-card.tsx'

export const SquadAvatarHoverCard = ({ squadId, children }: { squadId: string; children: ReactNode }) => (
  <ActorAvatarHoverCardShell content={<SquadProfileCard squadId={squadId} />}>{children}</ActorAvatarHoverCardShell>
)
