import { firstOf } from '@quorvel/core/actors/initials.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import type { TaskAttribution } from '@quorvel/core/types/task.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'

interface AttributionBadgeProps {
  attribution: TaskAttribution | undefined
  /** "avatar" for rows, "inline" if the text around it explains the name. */
  variant?: 'badge' | 'avatar' | 'inline'
  /** Hides the avatar. Only has an effect for "inline". */
  hideAvatar?: boolean
  className?: string
}

const namedSources: readonly string[] = [
  'direct_human',
  'delegation',
  'comment_source',
  'trigger_owner',
  'rule_owner',
  'owner_fallback',
  'backfill',
  'unattributed',
]

/** How the server determined the person. Returns an unknown source unchanged. */
const sourceLabel = (source: string, t: Lookup) =>
  namedSources.includes(source) ? t(($) => $.execution_log.attribution[`source_${source}`]) : source

/** The first two letters of a single name, else the initials of the first and last name. */
function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).filter(Boolean)
  const [first, last] = [words[0], words.at(-1)]
  if (!first || !last) return '?'
  return (words.length === 1 ? firstOf(first, 2) : firstOf(first, 1) + firstOf(last, 1)).toUpperCase()
}

/** The person on whose behalf a run acts. In the warning colour if the server could only guess. */
export function AttributionBadge({
  attribution,
  variant = 'badge',
  hideAvatar = false,
  className,
}: AttributionBadgeProps) {
  const { t } = useT('issues')
  const { initiator, source = '', precise } = attribution ?? {}
  if (!initiator) return null
  const name = initiator.name || t(($) => $.execution_log.attribution.someone)
  const isUncertain = precise === false && source !== 'backfill'
  const how = sourceLabel(source, t)
  const onBehalfOf = t(($) => $.execution_log.attribution.on_behalf_of, { name })
  const avatar = (
    <ActorAvatar
      name={name}
      initials={initialsOf(name)}
      avatarUrl={resolvePublicFileUrl(initiator.avatar_url)}
      size="xs"
    />
  )
  switch (variant) {
    case 'badge':
      return (
        <Badge variant="outline" title={how} className={cn('min-w-0 shrink', isUncertain && 'text-warning', className)}>
          {avatar}
          <span className="truncate">{onBehalfOf}</span>
        </Badge>
      )
    case 'avatar':
      return (
        <TooltipHint
          label={
            <span className="flex flex-col">
              {onBehalfOf}
              <span className={cn('text-micro font-normal', isUncertain ? 'text-warning' : 'opacity-70')}>{how}</span>
            </span>
          }
        >
          <span
            className={cn('inline-flex rounded-full', isUncertain && 'ring-1 ring-warning ring-offset-1', className)}
          >
            {avatar}
          </span>
        </TooltipHint>
      )
    case 'inline':
      return (
        <TooltipHint label={how}>
          <span className={cn('inline-flex min-w-0 items-center gap-1.5', isUncertain && 'text-warning', className)}>
            {!hideAvatar && avatar}
            <span className="truncate">{name}</span>
          </span>
        </TooltipHint>
      )
  }
}
