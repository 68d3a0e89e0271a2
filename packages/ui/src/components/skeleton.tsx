import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

/** A placeholder for loading content. Use the content's width and height, so that the layout doesn't jump. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden
      className={cn('animate-skeleton rounded-xs bg-muted motion-reduce:animate-none', className)}
      {...props}
    />
  )
}
