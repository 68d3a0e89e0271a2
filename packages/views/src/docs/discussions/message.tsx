import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { DocComment } from '@quorvel/core/api/endpoints/docs.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Trash2 } from 'lucide-react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'

interface MessageProps {
  comment: DocComment
  /** Truncates the text after two lines. */
  clamp?: boolean
  onDelete?: (() => void) | undefined
  className?: string
}

export function Message({ comment, clamp = false, onDelete, className }: MessageProps) {
  const { t } = useT('docs')
  const { getActorName } = useActorName()
  const { authorType, authorId, content, createdAt } = comment
  const label = t(($) => $.comments.delete)
  return (
    <div className={cn('group/message flex flex-col gap-0.5', className)}>
      <div className="flex h-6 items-center gap-2">
        <ActorMark actorType={authorType} actorId={authorId} size="sm" />
        <span className="min-w-0 truncate text-label">{getActorName(authorType, authorId)}</span>
        <RelativeTime date={createdAt} className="flex-none text-caption text-faint-foreground" />
        {onDelete && (
          <DeferredTooltip
            content={label}
            trigger={
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={label}
                className="ml-auto opacity-0 group-hover/message:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100"
                onClick={(event) => {
                  event.stopPropagation()
                  onDelete()
                }}
              >
                <Trash2 />
              </Button>
            }
          />
        )}
      </div>
      <div className={cn('pl-7', clamp && 'line-clamp-2')}>
        <ReadonlyContent content={content} />
      </div>
    </div>
  )
}
