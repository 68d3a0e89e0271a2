import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export interface AlertProps extends ComponentProps<'div'> {
  variant?: 'default' | 'destructive'
}

/** A message inside a page. An icon as direct child is placed beside the title and description. */
export function Alert({ variant = 'default', className, ...props }: AlertProps) {
  return (
    <div
      data-slot="alert"
      data-variant={variant}
      role="alert"
      className={cn(
        'group/alert relative grid w-full gap-y-0.5 rounded-card border border-border bg-surface px-3.5 py-3 text-label font-normal',
        'has-[>svg]:grid-cols-[auto_1fr] has-[>svg]:gap-x-2.5 [&>svg]:row-span-2 [&>svg]:mt-px',
        'has-data-[slot=alert-action]:pr-20',
        'data-[variant=destructive]:border-transparent data-[variant=destructive]:bg-destructive-wash data-[variant=destructive]:text-destructive',
        className,
      )}
      {...props}
    />
  )
}

export function AlertTitle({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="alert-title" className={cn('font-medium', className)} {...props} />
}

export function AlertDescription({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-description"
      className={cn(
        'text-pretty text-muted-foreground group-data-[variant=destructive]/alert:text-destructive',
        '[&_a]:underline [&_a]:underline-offset-3 [&_p:not(:last-child)]:mb-3',
        className,
      )}
      {...props}
    />
  )
}

export function AlertAction({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="alert-action" className={cn('absolute top-2 right-2', className)} {...props} />
}
