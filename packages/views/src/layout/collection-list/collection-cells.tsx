import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import type { ReactNode } from 'react'

export interface CollectionNameCellProps {
  icon?: ReactNode
  title: ReactNode
  /** The full title, shown as a tooltip when it is truncated. */
  titleTooltip?: ReactNode
  badges?: ReactNode
  description?: ReactNode
  trailing?: ReactNode
  muted?: boolean
  className?: string
}

/** The first cell of a row. Its content never wraps. */
export function CollectionNameCell({
  icon,
  title,
  titleTooltip,
  badges,
  description,
  trailing,
  muted = false,
  className,
}: CollectionNameCellProps) {
  return (
    <div data-slot="collection-name-cell" className={cn('flex min-w-0 items-center gap-2', className)}>
      {icon}
      <TruncatedTooltip content={titleTooltip}>
        <span className={cn('truncate font-medium', muted && 'text-muted-foreground')}>{title}</span>
      </TruncatedTooltip>
      {badges}
      {/* With too little space for a word, the description wraps into a second line, which is clipped. */}
      <span className="flex h-[1lh] min-w-0 flex-1 flex-wrap overflow-hidden text-muted-foreground before:h-[1lh] before:content-['']">
        <span className="min-w-0 flex-[1_0_3rem] truncate">{description}</span>
      </span>
      {trailing}
    </div>
  )
}

/** A small badge beside a name. */
export const CollectionTag = ({ children }: { children: ReactNode }) => (
  <Badge variant="secondary" className="h-[18px] px-1.5 text-micro">
    {children}
  </Badge>
)

/** Placeholder of a cell without a value. */
export const CollectionEmptyValue = () => (
  <span aria-hidden className="text-faint-foreground">
    —
  </span>
)
