import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Globe, Lock } from 'lucide-react'

export interface VisibilityBadgeProps {
  /** "private" if only the owner can give the agent work. Any other value means the whole workspace. */
  value: string
  /** Shows only the icon, without a text. */
  compact?: boolean
}

/** Shows who can give an agent work: its owner or the whole workspace. Leave it out if only certain people can. */
export function VisibilityBadge({ value, compact = false }: VisibilityBadgeProps) {
  const { t } = useT('agents')
  const [Icon, visibility] = value === 'private' ? ([Lock, 'private'] as const) : ([Globe, 'workspace'] as const)
  const tooltip = t(($) => $.visibility[visibility].tooltip)
  return (
    <TooltipHint label={tooltip}>
      <span
        role="img"
        aria-label={tooltip}
        className="inline-flex min-w-0 flex-none items-center gap-1 text-caption text-muted-foreground"
      >
        <Icon className="size-3 flex-none" />
        {!compact && <span className="truncate">{t(($) => $.visibility[visibility].label)}</span>}
      </span>
    </TooltipHint>
  )
}
