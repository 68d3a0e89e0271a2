/*
 * Wraps its children in the hover card shell that actors share, with the member's profile card as
 * the content.
 */
import type { ReactNode } from 'react'
import { ActorAvatarHoverCardShell } from '../actors/actor-avatar-hover-card-shell.tsx'
import { MemberProfileCard } from './member-profile-card.tsx'

export const MemberAvatarHoverCard = ({ userId, children }: { userId: string; children: ReactNode }) => (
  <ActorAvatarHoverCardShell content={<MemberProfileCard userId={userId} />}>{children}</ActorAvatarHoverCardShell>
)
