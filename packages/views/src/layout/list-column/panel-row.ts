import { cn } from '@quorvel/core/lib/cn.ts'

/** Class of every clickable row in a left column. Themes set its density through the two variables. */
export const PANEL_ROW_CLASS = cn(
  'relative flex min-h-(--nav-item-height,2rem) w-full items-center gap-2.5 rounded-nav-item text-left text-body focus-inset',
  'px-3 py-(--nav-item-padding-y,0.375rem)',
  '[&>svg]:flex-none',
)

/** Returns the colours of a row. `active` is true for the row of the current page. */
export const panelRowStateClass = (active: boolean): string =>
  active
    ? 'bg-[color-mix(in_oklab,var(--sidebar-accent)_68%,var(--sidebar))] font-medium text-sidebar-accent-foreground'
    : 'text-muted-foreground hover:bg-surface-hover hover:text-foreground data-popup-open:bg-surface-hover'

/** Returns attributes by which themes and the row's own elements can style the active row. */
export const panelRowAnchor = (active: boolean) => ({
  'data-qv': 'nav-item',
  'data-active': active ? ('true' as const) : undefined,
})

/** A small icon button at the end of a row or of a section's label. */
export const TREE_ROW_BUTTON_CLASS = cn(
  'relative z-1 grid size-5 flex-none place-items-center rounded-xs text-muted-foreground [&>svg]:size-3.5',
  'hover:bg-accent hover:text-foreground data-popup-open:bg-accent data-popup-open:text-foreground',
)

/** Shows a button in a section's header only while the header is hovered or focused. */
export const SECTION_SETTINGS_REVEAL_CLASS =
  'opacity-0 group-focus-within/label:opacity-100 group-hover/label:opacity-100 data-popup-open:opacity-100 pointer-coarse:opacity-100'
