import { cn } from '@quorvel/core/lib/cn.ts'
import { badgeVariants } from '@quorvel/ui/components/badge.tsx'
import type { VerdictPillModel } from './verdict-pill-model.ts'

const toneClass: Record<VerdictPillModel['tone'], string> = {
  red: badgeVariants({ variant: 'destructive' }),
  amber: badgeVariants({ variant: 'warning' }),
  green: badgeVariants({ variant: 'success' }),
  // For merged pull requests, only the icon is coloured, because they need no more attention.
  violet: cn(badgeVariants({ variant: 'secondary' }), '[&>svg]:text-status-done'),
  muted: badgeVariants({ variant: 'secondary' }),
}

interface VerdictPillProps {
  pill: VerdictPillModel
  /** Whether the server's data about the pull request may be outdated. */
  stale: boolean
  /** Replaces the tooltip of the pill. */
  title?: string
  /** Stays in the text flow instead of moving to the end of the line. */
  inline?: boolean
}

/** A short label that says whether a pull request can be merged. */
export function VerdictPill({ pill, stale, title = pill.title, inline = false }: VerdictPillProps) {
  const { icon: Icon, tone, label, spin } = pill
  return (
    <span
      data-slot="verdict-pill"
      data-tone={tone}
      title={title}
      className={cn(toneClass[tone], 'tabular-nums', !inline && 'ml-auto', stale && 'opacity-60')}
    >
      <Icon className={cn('size-3 flex-none', spin && 'text-current', spin && stale && 'animate-none')} />
      {label}
    </span>
  )
}
