import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

interface UnfoldingHintProps {
  shown: boolean
  children: ReactNode
}

/** A hint below a form that expands and collapses smoothly. */
export const UnfoldingHint = ({ shown, children }: UnfoldingHintProps) => (
  <div
    aria-live="polite"
    aria-hidden={!shown}
    className={cn(
      'grid transition-[grid-template-rows,opacity] duration-200 ease-[cubic-bezier(0.23,1,0.32,1)] motion-reduce:transition-none',
      shown ? 'grid-rows-[1fr]' : 'grid-rows-[0fr] opacity-0',
    )}
  >
    <div className="min-h-0 overflow-hidden">
      <p className="flex items-center gap-1.5 pb-2 text-caption text-muted-foreground">{children}</p>
    </div>
  </div>
)
