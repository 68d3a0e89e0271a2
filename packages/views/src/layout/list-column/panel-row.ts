import { cn } from '@quorvel/core/lib/cn.ts'

/** The shape of every row that can be clicked in a left column. Themes set its density through the two variables. */
export const PANEL_ROW_CLASS = cn(
  'relative flex min-h-(--nav-item-height,2rem) w-full items-center gap-2.5 rounded-nav-item text-left text-body focus-inset',
  'px-3 py-(--nav-item-padding-y,0.375rem)',
  '[&>svg]:flex-none',
)

/** `active`: the page that is shown. */
export const panelRowStateClass = (active: boolean): string =>
  active
    ? 'bg-[color-mix(in_oklab,var(--sidebar-accent)_68%,var(--sidebar))] font-medium text-sidebar-accent-foreground'
    : 'text-muted-foreground hover:bg-surface-hover hover:text-foreground data-popup-open:bg-surface-hover'

/** What themes, and marks inside the row, know the row in use by. */
export const panelRowAnchor = (active: boolean) => ({
  'data-qv': 'nav-item',
  'data-active': active ? ('true' as const) : undefined,
})
