/*
 * Provides the parts of a centred placeholder: a container, an icon, a title, a description and
 * actions. They share no React state. The container publishes its size as a data attribute under
 * the group name `empty`, and the icon, title and description adapt to it through CSS, so they
 * must be inside the container for the compact look.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export interface EmptyProps extends ComponentProps<'div'> {
  /**
   * Set once on the container. "compact" makes the icon and the texts inside smaller.
   */
  size?: 'default' | 'compact'
}

/**
 * The empty state of a list or page. The title must tell whether nothing exists yet, everything is done, or loading has
 * failed.
 */
export function Empty({ size = 'default', className, ...props }: EmptyProps) {
  return (
    <div
      data-slot="empty"
      data-size={size}
      className={cn('group/empty flex flex-col items-center justify-center px-4 py-7 text-center', className)}
      {...props}
    />
  )
}

export interface EmptyMediaProps extends ComponentProps<'div'> {
  /**
   * Unlike the size, it is set on the icon's own element and doesn't reach the other parts.
   */
  tone?: 'muted' | 'warning' | 'destructive'
}

/** A round background for one icon. `tone` only colours the icon, not the text. */
export function EmptyMedia({ tone = 'muted', className, ...props }: EmptyMediaProps) {
  // The size rules match an `svg` that is a direct child, so a wrapped icon keeps its own size.
  return (
    <div
      data-slot="empty-media"
      data-tone={tone}
      className={cn(
        'mb-3.5 grid size-12 flex-none place-items-center rounded-full bg-muted text-muted-foreground [&>svg]:size-6',
        'group-data-[size=compact]/empty:size-10 group-data-[size=compact]/empty:[&>svg]:size-5',
        'data-[tone=warning]:bg-warning-wash data-[tone=warning]:text-warning',
        'data-[tone=destructive]:bg-destructive-wash data-[tone=destructive]:text-destructive',
        className,
      )}
      {...props}
    />
  )
}

/**
 * Breaks long words anywhere, so that a name without spaces can't widen the container.
 */
export function EmptyTitle({ className, children, ...props }: ComponentProps<'h3'>) {
  return (
    <h3
      data-slot="empty-title"
      className={cn(
        'text-title-sm text-balance wrap-anywhere group-data-[size=compact]/empty:text-body group-data-[size=compact]/empty:font-medium',
        className,
      )}
      {...props}
    >
      {children}
    </h3>
  )
}

export function EmptyDescription({ className, ...props }: ComponentProps<'p'>) {
  return (
    <p
      data-slot="empty-description"
      className={cn(
        'mt-1 max-w-md text-body text-balance wrap-anywhere text-muted-foreground',
        'group-data-[size=compact]/empty:text-label group-data-[size=compact]/empty:font-normal',
        className,
      )}
      {...props}
    />
  )
}

/**
 * Looks the same in both sizes. Buttons that don't fit beside each other wrap into further centred
 * rows.
 */
export function EmptyActions({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="empty-actions"
      className={cn('mt-4 flex flex-wrap items-center justify-center gap-2', className)}
      {...props}
    />
  )
}
