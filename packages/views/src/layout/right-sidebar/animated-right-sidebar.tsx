import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

interface AnimatedRightSidebarProps {
  open: boolean
  motionEnabled: boolean
  children: ReactNode
  className?: string
}

/** The content of a page's right sidebar. */
export const AnimatedRightSidebar = ({ open, motionEnabled, children, className }: AnimatedRightSidebarProps) => (
  <div
    inert={!open}
    className={cn(
      'min-w-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain border-l border-border [scrollbar-gutter:stable]',
      motionEnabled &&
        'transition-[opacity,translate] duration-(--duration-fast) ease-out motion-reduce:transition-none',
      !open && 'pointer-events-none translate-x-3 opacity-0',
      className,
    )}
  >
    {/* Keeps its width while the panel closes around it. The narrowest panel also has room for a border and a scroll bar. */}
    <div className="min-w-60 py-2">{children}</div>
  </div>
)
