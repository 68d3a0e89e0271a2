/*
 * Draws the bar above a comment's words: avatar, name, relative time, then the badges and buttons
 * that the caller hands in. It keeps no state of its own and takes what it shows from the entry
 * and the props. Where the entry carries no name, the actor directory is asked by type and id.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { RelativeTime } from '../../../layout/relative-time.tsx'

interface CommentHeaderProps {
  entry: TimelineEntry
  /** Badges after the time. They should shrink before the name does. */
  marks?: ReactNode
  actions?: ReactNode
  /**
   * When true, the bar sticks to the top of its scroll area and carries data-thread-sticky-bar.
   * When false, the attribute is undefined, so React leaves it out of the DOM altogether.
   */
  isSticky: boolean
}

/** Author and time of a comment. The entry's own name and avatar take precedence, because the author may have left the workspace. */
export function CommentHeader({ entry, marks, actions, isSticky }: CommentHeaderProps) {
  const { getActorName } = useActorName()
  // The two overrides for the avatar are tested differently. A missing or empty name isn't passed
  // on, while for the picture only undefined is held back, so a null URL still reaches
  // ActorAvatar.
  const { actor_type: type, actor_id: id, actor_name: name, actor_avatar_url: avatarUrl } = entry
  return (
    <div
      data-thread-sticky-bar={isSticky ? '' : undefined}
      className={cn(
        '-mt-1 flex items-center gap-3 bg-surface pt-1 transition-colors duration-700 group-first/row:group-data-highlighted/item:bg-surface-selected group-data-highlighted/row:bg-surface-selected',
        isSticky && 'sticky -top-px z-1',
      )}
    >
      <ActorAvatar
        actorType={type}
        actorId={id}
        {...(name && { name })}
        {...(avatarUrl !== undefined && { avatarUrl })}
        size="md"
        profileRequiresDirectoryEntry
        enableHoverCard
        showStatusDot
      />
      <div className="flex h-6 min-w-0 flex-1 items-center gap-2 text-label font-normal">
        <b className="truncate font-semibold">{name ?? getActorName(type, id)}</b>
        <RelativeTime date={entry.created_at} className="flex-none text-caption text-faint-foreground" />
        {marks}
        {actions}
      </div>
    </div>
  )
}
