import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps, ReactNode } from 'react'

export interface PageHeaderProps extends ComponentProps<'header'> {
  /** A control before the heading, such as a back button. */
  leading?: ReactNode
}

/** The 48 px header of a page, from which toasts hang. The first child is on the left, the others on the right. */
export function PageHeader({ leading, className, children, ...props }: PageHeaderProps) {
  return (
    <header
      data-slot="page-header"
      className={cn('flex h-12 flex-none items-center gap-1 border-b border-border pr-3 pl-4', className)}
      {...props}
    >
      {leading}
      <div className="flex min-w-0 flex-1 items-center justify-between gap-3">{children}</div>
    </header>
  )
}
