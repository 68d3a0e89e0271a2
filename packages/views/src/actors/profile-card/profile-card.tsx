import { initialsOf } from '@quorvel/core/actors/initials.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { ActorAvatar as Mark } from '@quorvel/ui/components/actor-avatar.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import type { ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'

export interface ProfileCardProps {
  actor: { name: string; avatar_url?: string | null }
  kind: 'member' | 'agent' | 'squad'
  /** Shown next to the name. */
  badge?: ReactNode
  /** Shown below the name. */
  status?: ReactNode
  /** A link to the actor's own page. */
  link?: { href: string; label: string }
  description?: string
  children?: ReactNode
}

/**
 * The content of a hover card for a person, agent or squad. It only shows information, and nothing can be changed in
 * it.
 */
export const ProfileCard = ({ actor, kind, badge, status, link, description, children }: ProfileCardProps) => (
  <div className="group/card flex flex-col gap-3">
    <div className="flex items-center gap-3">
      <Mark
        name={actor.name}
        initials={initialsOf(actor.name)}
        avatarUrl={resolvePublicFileUrl(actor.avatar_url)}
        isAgent={kind === 'agent'}
        isSquad={kind === 'squad'}
        size="xl"
      />
      <div className="flex min-w-0 flex-1 flex-col gap-0.5">
        <div className="flex min-w-0 items-center gap-1.5">
          <TruncatedTooltip content={actor.name}>
            <span className="truncate text-body font-semibold">{actor.name}</span>
          </TruncatedTooltip>
          {badge}
        </div>
        {status}
      </div>
      {link && (
        <AppLink
          href={link.href}
          className="flex-none self-start text-caption text-muted-foreground opacity-0 group-hover/card:opacity-100 hover:text-foreground focus-visible:opacity-100"
        >
          {link.label}
        </AppLink>
      )}
    </div>
    {description && <p className="line-clamp-2 text-label font-normal text-muted-foreground">{description}</p>}
    {children}
  </div>
)

/** A placeholder while the list that contains the actor is loading. */
const ProfileCardPlaceholder = () => (
  <div className="flex items-center gap-3">
    <Skeleton className="size-10 flex-none rounded-full" />
    <div className="flex flex-col gap-1.5">
      <Skeleton className="h-4 w-28" />
      <Skeleton className="h-3 w-20" />
    </div>
  </div>
)

/** Shown while the actor isn't known: a placeholder during loading, and then a text that the actor doesn't exist. */
export const ProfileCardWithoutActor = ({ isLoading, text }: { isLoading: boolean; text: string }) =>
  isLoading ? <ProfileCardPlaceholder /> : <p className="text-caption text-muted-foreground">{text}</p>
