import { initialsOf } from '@quorvel/core/actors/initials.ts'
import { Bot, UsersRound } from 'lucide-react'

/** Whose avatar it is; anything else is a person's. */
export type AvatarVariant = 'agent' | 'squad' | 'workspace' | 'member'

interface AvatarFallbackProps {
  variant: AvatarVariant
  name: string
  /** In pixels. */
  size: number
}

/** Stands where there is no picture. */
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
