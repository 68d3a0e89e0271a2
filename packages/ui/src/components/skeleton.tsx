import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

/** Stands for what still loads. Give it the width and height of that thing, so that nothing jumps. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden
      className={cn('animate-breathe rounded-xs bg-muted motion-reduce:animate-none', className)}
      {...props}
    />
  )
}
