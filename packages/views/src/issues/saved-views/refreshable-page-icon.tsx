import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { ViewRefreshIndicator } from './view-refresh-indicator.tsx'

interface RefreshablePageIconProps {
  refreshing: boolean
  children: ReactNode
}

/**
 * The icon before a page's title. During a long refresh it is replaced by a spinner of the same size, so that the title
 * doesn't move.
 */
export const RefreshablePageIcon = ({ refreshing, children }: RefreshablePageIconProps) => (
  <span aria-hidden className="grid size-4 flex-none place-items-center [&>*]:[grid-area:1/1]">
    <span className={cn('flex transition-opacity', refreshing && 'opacity-0 delay-500')}>{children}</span>
    <ViewRefreshIndicator active={refreshing} />
  </span>
)
