import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Globe, Lock } from 'lucide-react'

export interface VisibilityBadgeProps {
  /** "private", or anything else for the whole workspace. */
  value: string
  /** The sign alone. */
  compact?: boolean
  className?: string
}

/** Who can give an agent work. */
export function VisibilityBadge({ value, compact = false, className }: VisibilityBadgeProps) {
  const { t } = useT('agents')
  const [Icon, visibility] = value === 'private' ? ([Lock, 'private'] as const) : ([Globe, 'workspace'] as const)
  const tooltip = t(($) => $.visibility[visibility].tooltip)
  return (
    <TooltipHint label={tooltip}>
      <span
        role="img"
        aria-label={tooltip}
        className={cn('inline-flex min-w-0 flex-none items-center gap-1 text-caption text-muted-foreground', className)}
      >
        <Icon className="size-3 flex-none" />
        {!compact && <span className="truncate">{t(($) => $.visibility[visibility].label)}</span>}
      </span>
    </TooltipHint>
  )
}
