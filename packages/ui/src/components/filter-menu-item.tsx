import { cn } from '@quorvel/core/lib/cn.ts'
import { Check } from 'lucide-react'

/**
 * Styles for a value in a filter menu. They hide the check mark at the end, because `HoverCheck` at the start replaces
 * it.
 */
export const FILTER_ITEM_CLASS = 'group/filter-item pr-2 [&>[data-slot=dropdown-menu-checkbox-item-indicator]]:hidden'

/** A checkbox that is visible for selected values, and on hover for others. */
export const HoverCheck = ({ checked }: { checked: boolean }) => (
  <span
    aria-hidden
    data-checked={checked || undefined}
    className={cn(
      'grid size-4 flex-none place-items-center rounded-xs border border-transparent text-muted-foreground',
      'not-data-checked:group-data-highlighted/filter-item:border-input',
      // Pickers mark the highlighted item with a class instead of a state attribute.
      'not-data-checked:group-hover/filter-item:border-input not-data-checked:group-[.bg-accent]/filter-item:border-input',
      'data-checked:bg-primary data-checked:text-primary-foreground',
    )}
  >
    {checked && <Check size={12} />}
  </span>
)

const figure = 'ml-auto pl-3 text-caption text-faint-foreground tabular-nums'

/** The number of rows with a value, shown at the end of its item. */
export const CountBadge = ({ count }: { count: number | string }) => <span className={figure}>{count}</span>

/** The number of selected values in a submenu. Renders nothing for 0. */
export const SubTriggerCount = ({ count }: { count: number }) =>
  count > 0 && <span className={cn(figure, 'text-foreground [&+svg]:ml-0')}>{count}</span>
