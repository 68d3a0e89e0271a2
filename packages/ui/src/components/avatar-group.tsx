import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

/**
 * Overlapping avatars with a border in the background colour. Set `--avatar-ring` if the background isn't the page's.
 */
export function AvatarGroup({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="avatar-group"
      className={cn(
        'flex items-center [&>:not(:last-child)]:-me-1.5 [&_[data-slot=avatar]]:ring-2 [&_[data-slot=avatar]]:ring-(--avatar-ring,var(--page-canvas))',
        className,
      )}
      {...props}
    />
  )
}

/** The circle at the end with the number of hidden avatars, such as "+3". */
export function AvatarGroupCount({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      data-slot="avatar-group-count"
      className={cn(
        'relative grid size-6 flex-none place-items-center rounded-full bg-muted text-micro text-muted-foreground tabular-nums ring-2 ring-(--avatar-ring,var(--page-canvas))',
        className,
      )}
      {...props}
    />
  )
}
