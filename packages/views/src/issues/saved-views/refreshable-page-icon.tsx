import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { ViewRefreshIndicator } from './view-refresh-indicator.tsx'

interface RefreshablePageIconProps {
  refreshing: boolean
  children: ReactNode
}

/** The icon beside a page's title, which gives way to the star while a refresh takes long. The title never moves. */
export const RefreshablePageIcon = ({ refreshing, children }: RefreshablePageIconProps) => (
  <span aria-hidden className="grid size-4 flex-none place-items-center [&>*]:[grid-area:1/1]">
    <span className={cn('flex transition-opacity', refreshing && 'opacity-0 delay-500')}>{children}</span>
    <ViewRefreshIndicator active={refreshing} />
  </span>
)
