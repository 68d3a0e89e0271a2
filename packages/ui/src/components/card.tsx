/*
 * Builds a bordered surface from plain divs that share one spacing variable. The root sets
 * `--card-space`, and the header, content and footer read it through CSS inheritance, so their
 * padding follows the root's size without a React context. The title reaches the same setting
 * through the `group/card` name and the root's `data-size`.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export interface CardProps extends ComponentProps<'div'> {
  size?: 'default' | 'sm'
}

/**
 * With `size="sm"`, `--card-space` drops from `--spacing(4)` to `--spacing(3)`, which tightens the
 * gap, the root's vertical padding and the parts' side padding together.
 */
export function Card({ size = 'default', className, ...props }: CardProps) {
  return (
    <div
      data-slot="card"
      data-size={size}
      className={cn(
        'group/card flex flex-col gap-(--card-space) overflow-hidden rounded-card border border-surface-border bg-surface py-(--card-space)',
        'shadow-surface [--card-space:--spacing(4)] data-[size=sm]:[--card-space:--spacing(3)]',
        'has-data-[slot=card-footer]:pb-0',
        className,
      )}
      {...props}
    />
  )
}

export function CardHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="card-header" className={cn('flex flex-col gap-1 px-(--card-space)', className)} {...props} />
}

export function CardTitle({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="card-title"
      className={cn(
        'text-title-sm font-medium group-data-[size=sm]/card:text-body group-data-[size=sm]/card:font-medium',
        className,
      )}
      {...props}
    />
  )
}

export function CardDescription({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="card-description"
      className={cn('text-label font-normal text-muted-foreground', className)}
      {...props}
    />
  )
}

export function CardContent({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="card-content" className={cn('px-(--card-space)', className)} {...props} />
}

/**
 * The root drops its bottom padding when it finds `data-slot="card-footer"` inside, so the
 * footer's background reaches the card's lower edge. Passing another `data-slot` brings that
 * padding back.
 */
export function CardFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="card-footer"
      className={cn(
        'flex items-center gap-2 border-t border-border bg-surface-sunken px-(--card-space) py-3',
        className,
      )}
      {...props}
    />
  )
}
