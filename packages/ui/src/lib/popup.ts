import { cn } from '@quorvel/core/lib/cn.ts'

/** The animation of popups with an anchor: they scale from 95 % and start at the side of the anchor. */
export const popupMotion = cn(
  'origin-(--transform-origin) transition-[opacity,scale,translate] duration-(--duration-micro) ease-out',
  'data-starting-style:scale-95 data-starting-style:opacity-0 data-ending-style:scale-95 data-ending-style:opacity-0',
  'data-starting-style:data-[side=bottom]:-translate-y-2 data-starting-style:data-[side=top]:translate-y-2',
  'data-starting-style:data-[side=left]:translate-x-2 data-starting-style:data-[side=right]:-translate-x-2',
  'data-starting-style:data-[side=inline-start]:translate-x-2 data-starting-style:data-[side=inline-end]:-translate-x-2',
  'data-instant:transition-none motion-reduce:transition-none',
)

export const popupSurface = 'border border-surface-border bg-popover text-popover-foreground shadow-menu outline-none'
