import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

export interface MarkProps {
  className?: string
}

/**
 * Creates a logo component with a square view box of `units`. Logos are hidden from assistive technology, because the provider's name is
 * always next to them.
 */
export function mark(units: number, drawing: ReactNode) {
  return function Mark({ className }: MarkProps) {
    return (
      <svg viewBox={`0 0 ${units} ${units}`} fill="none" aria-hidden className={cn('flex-none', className)}>
        {drawing}
      </svg>
    )
  }
}

export const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const
