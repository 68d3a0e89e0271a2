import { cn } from '@quorvel/core/lib/cn.ts'

/** One row of a menu, select or command list: icon, text, and an optional element at the end. */
export const menuRow = cn(
  'relative flex min-h-8 cursor-default items-center gap-2 rounded-menu-item px-2 py-1 text-label font-normal',
  'outline-none select-none data-disabled:pointer-events-none data-disabled:opacity-50',
  'data-highlighted:bg-(--menu-item-hover-background,var(--accent))',
  'data-highlighted:text-(--menu-item-hover-color,var(--accent-foreground))',
  '[&>.lucide]:text-muted-foreground [&_svg]:pointer-events-none [&_svg]:flex-none',
  // The keyboard focus also has an outline, because the background colour alone is hard to see.
  'focus-visible:inset-ring focus-visible:inset-ring-ring',
)

export const menuDanger = cn(
  'data-[variant=destructive]:text-destructive data-[variant=destructive]:data-highlighted:text-destructive',
  'data-[variant=destructive]:[&>.lucide]:text-destructive',
)

export const menuCaption = 'px-2 pt-1.5 pb-1 text-caption font-medium text-faint-foreground'

/** The line between groups of a menu. It extends to both edges of a popup with 4 px padding. */
export const menuSeparator = 'pointer-events-none -mx-1 my-1 h-px bg-border'

export const menuPopup = cn(
  'max-h-(--available-height) max-w-(--available-width) overflow-x-clip overflow-y-auto rounded-menu p-1',
  'data-ending-style:overflow-hidden',
)

/** The check mark of a selected item. The item must reserve space for it at its end. */
export const menuIndicator = 'absolute right-2 flex size-4 items-center justify-center'
