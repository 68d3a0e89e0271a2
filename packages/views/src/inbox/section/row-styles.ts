import { cn } from '@quorvel/core/lib/cn.ts'
import { TREE_ROW_BUTTON_CLASS } from '../../layout/list-column/panel-row.ts'

export const INBOX_LIST = 'inbox'

/** Extends the row's link over the whole row, including its focus ring. */
export const rowLinkClass = cn(
  'flex min-w-0 flex-1 outline-none after:absolute after:inset-0 after:rounded-nav-item',
  'focus-visible:after:outline-2 focus-visible:after:-outline-offset-2 focus-visible:after:outline-ring',
)

/** For content that a row's button replaces on hover or focus. It becomes invisible but keeps enough space for the button. */
export const yieldsToButtonClass = cn(
  'group-hover/inbox-row:invisible group-has-focus-visible/inbox-row:invisible group-has-[[aria-expanded=true]]/inbox-row:invisible',
  'group-hover/inbox-row:min-w-6 group-has-focus-visible/inbox-row:min-w-6 group-has-[[aria-expanded=true]]/inbox-row:min-w-6',
)
/** For content that two buttons replace on hover or focus. It keeps enough space for both. */
export const yieldsToButtonsClass = cn(
  yieldsToButtonClass,
  'group-hover/inbox-row:min-w-12 group-has-focus-visible/inbox-row:min-w-12 group-has-[[aria-expanded=true]]/inbox-row:min-w-12',
)

/** The buttons of a row, which are only visible on hover or focus. Touch screens show the row's menu instead. */
export const rowButtonsClass = cn(
  'absolute right-2 z-1 flex items-center opacity-0 [@media(hover:none)]:hidden',
  'group-hover/inbox-row:opacity-100 group-has-focus-visible/inbox-row:opacity-100 has-[[aria-expanded=true]]:opacity-100',
)
export const rowButtonClass = cn(TREE_ROW_BUTTON_CLASS, 'size-6')

/** Animates the height of a row to zero when it leaves the list. */
export const leavingRowClass = cn(
  '[interpolate-size:allow-keywords] transition-[height,opacity] duration-fast ease-out motion-reduce:transition-none',
  'data-[presence=leaving]:h-0 data-[presence=leaving]:overflow-clip data-[presence=leaving]:opacity-0',
)
