import { cn } from '@quorvel/core/lib/cn.ts'

/**
 * The open and close animation of a left column. The content is aligned to the moving edge, so it slides instead of
 * being clipped.
 */
export const NAV_COLUMN_MOTION_CLASS = cn(
  'flex flex-none justify-end transition-[width] duration-(--nav-panel-duration) ease-(--nav-panel-easing)',
  'motion-reduce:transition-none in-data-[sidebar-resizing=true]:transition-none',
)

/** The animation of a hover preview over the page: it slides in from 8 px to the left. */
export const PEEK_CLASS = cn(
  'absolute inset-y-2 left-2 z-20 flex flex-col overflow-hidden rounded-popover border border-surface-border bg-popover shadow-menu',
  'transition-[opacity,translate] motion-reduce:transition-none',
  'data-[presence=entering]:starting:-translate-x-2 data-[presence=entering]:starting:opacity-0',
  'data-[presence=leaving]:pointer-events-none data-[presence=leaving]:-translate-x-2 data-[presence=leaving]:opacity-0',
  'data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
)
