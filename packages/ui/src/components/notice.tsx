import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps, ReactNode } from 'react'

export interface NoticeProps extends ComponentProps<'div'> {
  tone?: 'neutral' | 'warning'
  icon?: ReactNode
  /** An element at the end of the banner, such as a button. */
  action?: ReactNode
}

/** A banner that shows the state of a record, with an optional action. */
export const Notice = ({ tone = 'neutral', icon, action, className, children, ...props }: NoticeProps) => (
  <div
    role="status"
    data-slot="notice"
    data-tone={tone}
    className={cn(
      'flex items-start gap-2.5 rounded-card border border-border bg-muted/50 py-[7px] pr-2 pl-3.5 text-label font-normal',
      'data-[tone=warning]:border-warning/30 data-[tone=warning]:bg-warning-wash',
      className,
    )}
    {...props}
  >
    {icon && (
      <span
        aria-hidden
        className={cn('mt-1.5 flex-none [&>svg]:size-4', tone === 'warning' ? 'text-warning' : 'text-muted-foreground')}
      >
        {icon}
      </span>
    )}
    <div className="min-w-0 flex-1 py-[5px] text-pretty wrap-anywhere">{children}</div>
    {action && <div className="flex flex-none items-center gap-1">{action}</div>}
  </div>
)
