import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

export interface MarkProps {
  className?: string
}

/** A drawing in a square of this many units. The name of what it stands for always stands beside it. */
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
