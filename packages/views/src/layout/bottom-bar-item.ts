import { cn } from '@quorvel/core/lib/cn.ts'

const item = cn(
  'flex h-5.5 flex-none items-center rounded-button-sm text-caption text-muted-foreground select-none',
  'hover:bg-accent hover:text-accent-foreground aria-pressed:bg-accent aria-pressed:text-accent-foreground',
  'data-popup-open:bg-accent data-popup-open:text-accent-foreground',
)

/**
 * Class of a control in the bottom bar that has a label. Use `BOTTOM_BAR_ICON_ITEM_CLASS` for one with only an icon.
 */
export const BOTTOM_BAR_ITEM_CLASS = cn(item, 'gap-1.5 px-2')
export const BOTTOM_BAR_ICON_ITEM_CLASS = cn(item, 'w-6 justify-center')
