import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import type { ReactNode } from 'react'

/** A small badge that is truncated if there isn't enough space. It then shows its full text in a tooltip. */
export const CardChip = ({ className, children }: { className?: string; children: ReactNode }) => (
  <TruncatedTooltip content={children}>
    <Badge variant="secondary" className={cn('h-[18px] min-w-0 flex-initial rounded-xs px-1.5 text-micro', className)}>
      <span className="truncate">{children}</span>
    </Badge>
  </TruncatedTooltip>
)
