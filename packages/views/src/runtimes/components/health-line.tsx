import { cn } from '@quorvel/core/lib/cn.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { RuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import type { ReactNode } from 'react'
import { HealthIcon, useHealthLabel } from './runtime-health.tsx'

interface HealthLineProps {
  health: RuntimeHealth
  lastSeenAt: string | null | undefined
  /** Shown in place of the time if the machine or runtime has never been seen. */
  neverSeen?: string
  /** Further details, separated by a dot. */
  children?: ReactNode
  className?: string
}

/** Shows the health of a machine or runtime and, unless it is online, when it was last seen. */
export function HealthLine({ health, lastSeenAt, neverSeen, children, className }: HealthLineProps) {
  const labelOf = useHealthLabel()
  const timeAgo = useTimeAgo()
  const seen = health === 'online' ? undefined : lastSeenAt ? timeAgo(lastSeenAt) : neverSeen
  return (
    <span className={cn('flex min-w-0 items-center gap-1.5', className)}>
      <HealthIcon health={health} className="size-3.5" />
      <span className={cn('truncate', health !== 'online' && 'text-muted-foreground')}>
        {labelOf(health)}
        {seen && ` · ${seen}`}
        {children && <> · {children}</>}
      </span>
    </span>
  )
}
