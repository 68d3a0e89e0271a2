import { initialsOf } from '@quorvel/core/actors/initials.ts'
import { Bot, UsersRound } from 'lucide-react'

/** What kind of avatar it is. "member" is also the default for people outside of a workspace. */
export type AvatarVariant = 'agent' | 'squad' | 'workspace' | 'member'

interface AvatarFallbackProps {
  variant: AvatarVariant
  name: string
  /** The size of the avatar in pixels. */
  size: number
}

/** Shown instead of an image: an icon for agents and squads, initials for people and workspaces. */
export function AvatarFallback({ variant, name, size }: AvatarFallbackProps) {
  if (variant === 'agent') return <Bot size={size / 2} />
  if (variant === 'squad') return <UsersRound size={size / 2} />
  const [first = ''] = name.trim()
  return (
    <span aria-hidden className="leading-none font-semibold" style={{ fontSize: size * 0.4 }}>
      {variant === 'workspace' ? first.toUpperCase() : initialsOf(name)}
    </span>
  )
}
