import { cn } from '@quorvel/core/lib/cn.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import type { ReactNode } from 'react'

/** The state of an environment that is about to change, with a spinner. */
export const PendingState = ({ label }: { label: string }) => (
  <span className="flex items-center gap-1">
    <Spinner className="size-3" />
    {label}
  </span>
)

export interface StatusRowProps {
  icon: ReactNode
  title: string
  state: ReactNode
  /** The content of the second line. */
  meta: ReactNode
  className?: string
}

/** Row with two lines: name and state, and details below. */
export const StatusRow = ({ icon, title, state, meta, className }: StatusRowProps) => (
  <div className={cn('flex gap-2 px-2 py-1.5 text-caption text-muted-foreground', className)}>
    <span className="mt-0.5 flex size-4 flex-none items-center justify-center">{icon}</span>
    <div className="min-w-0 flex-1">
      <div className="flex items-center gap-2">
        <span className="min-w-0 flex-1 truncate text-label font-normal text-foreground">{title}</span>
        <span data-slot="state" className="flex-none">
          {state}
        </span>
      </div>
      {meta && <div className="truncate">{meta}</div>}
    </div>
  </div>
)
