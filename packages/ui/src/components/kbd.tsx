/*
 * Renders keyboard keys as small caps whose background is mixed from the current text colour.
 * Inside buttons and tooltips the key also takes over their text colour, so it fits their surface.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export interface KbdProps extends ComponentProps<'kbd'> {
  size?: 'sm' | 'md'
  /** Makes the key square. For a single character. */
  compact?: boolean
}

export function Kbd({ size = 'sm', compact, className, ...props }: KbdProps) {
  // `compact` becomes undefined instead of false, because the `data-compact:` variant matches the
  // mere presence of the attribute. Without side padding, a narrow character leaves the minimum
  // width in charge, giving 18 × 18 px, or 22 × 22 px for `md`.
  return (
    <kbd
      data-slot="kbd"
      data-size={size}
      data-compact={compact || undefined}
      className={cn(
        'inline-flex h-[18px] min-w-[18px] flex-none items-center justify-center gap-0.5 rounded-xs px-[5px]',
        'bg-[color-mix(in_oklab,currentColor_9%,transparent)] font-sans text-micro text-muted-foreground select-none',
        'data-compact:px-0 data-[size=md]:h-[22px] data-[size=md]:min-w-[22px] data-[size=md]:text-caption data-[size=md]:font-medium',
        'in-data-[slot=button]:text-current in-data-[slot=tooltip-content]:text-current',
        className,
      )}
      {...props}
    />
  )
}

/** Keys that are pressed together or one after another. */
export function KbdGroup({ className, ...props }: ComponentProps<'span'>) {
  return <span data-slot="kbd-group" className={cn('inline-flex items-center gap-0.5', className)} {...props} />
}
