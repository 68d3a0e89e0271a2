import { cn } from '@quorvel/core/lib/cn.ts'
import { Bot, UsersRound } from 'lucide-react'
import { useCallback, useState, type CSSProperties } from 'react'
import { AVATAR_SIZE_PX, parseAvatarEmoji, type AvatarSize } from '../lib/avatar.ts'
import { QuorvelIcon } from './quorvel-icon.tsx'

export interface ActorAvatarProps {
  name: string
  initials: string
  /** An image URL, or an emoji in the format of `formatAvatarEmoji`. */
  avatarUrl?: string | null
  isAgent?: boolean
  isSystem?: boolean
  isSquad?: boolean
  size?: AvatarSize
  className?: string
}

/** Whether this element around the avatar can have the focus. Screen readers then read the avatar alone, so it needs the name. */
const isFocusable = (element: Element) =>
  element.role === 'link' || (element.matches('[data-slot=hover-card-trigger]') && !element.closest('a, button'))

/** Whether the text right after the avatar is the actor's name. */
function isFollowedByName(avatar: Element, name: string): boolean {
  for (let part: Element | null = avatar; part?.localName === 'span' && !isFocusable(part); part = part.parentElement)
    for (let next = part.nextSibling; next; next = next.nextSibling)
      if (next.textContent) return next.textContent === name
  return false
}

/**
 * The avatar of a person, agent or squad. People are round, agents and squads are square. The component loads no data
 * itself.
 */
export function ActorAvatar({
  name,
  initials,
  avatarUrl,
  isAgent = false,
  isSystem = false,
  isSquad = false,
  size = 'sm',
  className,
}: ActorAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>()
  // Tries to load the image again when the URL changes, even if it changes back to one that failed before.
  if (failedUrl !== undefined && failedUrl !== avatarUrl) setFailedUrl(undefined)
  const emoji = parseAvatarEmoji(avatarUrl)
  const type = isSystem ? 'system' : isAgent ? 'agent' : isSquad ? 'squad' : 'member'
  const picture = !emoji && avatarUrl && avatarUrl !== failedUrl ? avatarUrl : undefined
  const symbol = 'size-[55%]'
  const named = { role: 'img', 'aria-label': name }
  // Screen readers would otherwise read the name twice. Memoised, because lists contain thousands of avatars: it runs when
  // the avatar is mounted or gets another name.
  const hideBesideName = useCallback(
    (avatar: HTMLElement | null) => {
      if (avatar) avatar.ariaHidden = isFollowedByName(avatar, name) ? 'true' : null
    },
    [name],
  )
  return (
    <span
      ref={hideBesideName}
      data-slot="avatar"
      data-qv="avatar"
      data-type={type}
      style={{ '--avatar-size': `var(--avatar-slot-size, ${AVATAR_SIZE_PX[size] / 16}rem)` } as CSSProperties}
      className={cn(
        'relative inline-grid size-(--avatar-size) flex-none place-items-center overflow-clip align-middle',
        'text-[length:calc(var(--avatar-size)*0.45)] leading-none font-semibold tracking-normal select-none',
        !picture && (emoji || !isSystem) && 'bg-muted text-muted-foreground',
        className,
        // These classes must be last, so that callers can't override the shape. It distinguishes people from agents.
        isAgent || isSquad ? 'rounded-avatar-agent!' : 'rounded-avatar!',
      )}
    >
      {emoji ? (
        <span {...named} className="text-[length:calc(var(--avatar-size)*0.58)] font-normal">
          {emoji}
        </span>
      ) : picture ? (
        <img src={picture} alt={name} onError={() => setFailedUrl(picture)} className="size-full object-cover" />
      ) : isSystem ? (
        <QuorvelIcon shape="circle" size={AVATAR_SIZE_PX[size]} title={name} className="size-full" />
      ) : isAgent ? (
        <Bot {...named} className={symbol} />
      ) : isSquad ? (
        <UsersRound {...named} className={symbol} />
      ) : (
        <span {...named}>{initials}</span>
      )}
    </span>
  )
}
