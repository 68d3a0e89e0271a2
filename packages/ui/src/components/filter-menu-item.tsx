import { cn } from '@quorvel/core/lib/cn.ts'
import { Check } from 'lucide-react'

/** The look of one value in a filter's menu: `HoverCheck` in front takes the place of the mark at the end. */
export const FILTER_ITEM_CLASS = 'group/filter-item pr-2 [&>[data-slot=dropdown-menu-checkbox-item-indicator]]:hidden'

/** Shows which values are chosen, and on the others what a click does. */
export const HoverCheck = ({ checked }: { checked: boolean }) => (
  <span
    aria-hidden
    data-checked={checked || undefined}
    className={cn(
      'grid size-4 flex-none place-items-center rounded-xs border border-transparent text-muted-foreground',
      'not-data-checked:group-data-highlighted/filter-item:border-input',
      // In pickers, which have no highlighted state but a class.
      'not-data-checked:group-hover/filter-item:border-input not-data-checked:group-[.bg-accent]/filter-item:border-input',
      'data-checked:bg-primary data-checked:text-primary-foreground',
    )}
  >
    {checked && <Check size={12} />}
  </span>
)

const figure = 'ml-auto pl-3 text-caption text-faint-foreground tabular-nums'

/** How many rows have the value, at the end of its entry. */
export const CountBadge = ({ count }: { count: number | string }) => <span className={figure}>{count}</span>

/** How many values are chosen behind a submenu's entry. None: nothing. */
export const SubTriggerCount = ({ count }: { count: number }) =>
  count > 0 && <span className={cn(figure, 'text-foreground [&+svg]:ml-0')}>{count}</span>
