import { cn } from '@quorvel/core/lib/cn.ts'

/** The width of the rail. The top bar starts at its right edge. */
export const RAIL_WIDTH = '3.5rem'

/**
 * The hover and active styles of the rail's controls. The page's hover colour would be invisible on the rail's
 * background.
 */
export const RAIL_HOVER_CLASS = cn(
  'text-(--rail-item,var(--muted-foreground)) motion-safe:hover:transition-colors',
  'not-aria-[current=page]:hover:bg-(--rail-item-hover,color-mix(in_oklab,var(--sidebar-accent)_70%,transparent))',
  'hover:text-(--rail-item-active-foreground,var(--sidebar-accent-foreground))',
  'data-popup-open:bg-(--rail-item-active,var(--sidebar-accent))',
  'data-popup-open:text-(--rail-item-active-foreground,var(--sidebar-accent-foreground))',
  'aria-[current=page]:bg-(--rail-item-active,var(--sidebar-accent))',
  'aria-[current=page]:text-(--rail-item-active-foreground,var(--sidebar-accent-foreground))',
)

/** The style of the rail's icon buttons. */
export const RAIL_ICON_BUTTON_CLASS = cn(
  'relative grid size-9 flex-none place-items-center rounded-rail-item [&>.lucide]:size-[18px]',
  RAIL_HOVER_CLASS,
)
